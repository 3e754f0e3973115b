import { readFile } from 'node:fs/promises';
import { importPKCS8, SignJWT } from 'jose';
import { settings } from '../settings.ts';
import type { TokenUser } from '../secrets/idTokens.ts';

type ServiceAccount = { client_email: string; private_key: string; token_uri: string };

/** As the project tells of it. */
type Account = {
  localId: string;
  emailVerified?: boolean;
  providerUserInfo?: { providerId: string }[];
  /** Seconds since 1970, by the provider's clock: who signed in before has to do so again. */
  validSince?: string;
};

const SCOPE = 'https://www.googleapis.com/auth/identitytoolkit';

/**
 * Sets a password in a real identity project and answers from when on sign-ins count. An account made here carries the
 * person's own id; one that the project has for their address already is theirs, too.
 */
export const setFirebasePassword = async (user: TokenUser, password: string) => {
  const ask = await openProject();
  const known = await findAccount(ask, user.email);
  const credentials = { email: user.email, emailVerified: true, password };
  const changes = {
    ...credentials,
    localId: known?.localId ?? user.id,
    // Anybody may have made an account for an address that nobody has confirmed: their other ways in end now.
    ...(known && !known.emailVerified && { deleteProvider: otherProvidersOf(known) }),
  };
  const updated = await ask('accounts:update', changes);
  if (updated.error?.message.startsWith('USER_NOT_FOUND'))
    refuseFailed(await ask('accounts', { ...credentials, localId: user.id, displayName: user.name }));
  else refuseFailed(updated);
  const { validSince } = (await findAccount(ask, user.email)) ?? {};
  // The provider tells the time of a sign-in in whole seconds: one within this second may still be of the old password.
  return new Date((Number(validSince) + 1) * 1000);
};

/** Whether somebody has an account in the project that was not made for Morvela. Nobody else may set its password. */
export const hasOwnFirebaseAccount = async (user: TokenUser) => {
  const account = await findAccount(await openProject(), user.email);
  return Boolean(account?.emailVerified) && account?.localId !== user.id;
};

type Answer = { users?: Account[]; error?: { message: string } };
type Ask = (path: string, body: object) => Promise<Answer>;

const openProject = async (): Promise<Ask> => {
  const { firebaseServiceAccountFile, firebaseProjectId, firebaseAccountsUrl } = settings.identity;
  if (!firebaseServiceAccountFile)
    throw new Error(
      'MORVELA_FIREBASE_SERVICE_ACCOUNT must name a key file: without it no password can be set',
    );
  const account = JSON.parse(await readFile(firebaseServiceAccountFile, 'utf8')) as ServiceAccount;
  const accessToken = await fetchAccessToken(account);
  return async (path, body) => {
    const answer = await fetch(`${firebaseAccountsUrl}/v1/projects/${firebaseProjectId}/${path}`, {
      method: 'POST',
      headers: { authorization: `Bearer ${accessToken}`, 'content-type': 'application/json' },
      body: JSON.stringify(body),
    });
    return (await answer.json()) as Answer;
  };
};

const findAccount = async (ask: Ask, email: string) => {
  const answer = await ask('accounts:lookup', { email: [email] });
  refuseFailed(answer);
  return answer.users?.[0];
};

const otherProvidersOf = ({ providerUserInfo = [] }: Account) =>
  providerUserInfo.map(({ providerId }) => providerId).filter(id => id !== 'password');

const fetchAccessToken = async (account: ServiceAccount) => {
  const assertion = await new SignJWT({ scope: SCOPE })
    .setProtectedHeader({ alg: 'RS256', typ: 'JWT' })
    .setIssuer(account.client_email)
    .setAudience(account.token_uri)
    .setIssuedAt()
    .setExpirationTime('10m')
    .sign(await importPKCS8(account.private_key, 'RS256'));
  const answer = await fetch(account.token_uri, {
    method: 'POST',
    body: new URLSearchParams({ grant_type: 'urn:ietf:params:oauth:grant-type:jwt-bearer', assertion }),
  });
  if (!answer.ok) throw refused(await answer.text());
  return ((await answer.json()) as { access_token: string }).access_token;
};

const refuseFailed = ({ error }: Answer) => {
  if (error) throw refused(error.message);
};

const refused = (reason = 'no reason given') => new Error(`The identity provider refused: ${reason}`);
