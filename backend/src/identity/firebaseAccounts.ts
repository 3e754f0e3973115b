import { readFile } from 'node:fs/promises';
import { importPKCS8, SignJWT } from 'jose';
import { settings } from '../settings.ts';
import type { TokenUser } from '../secrets/idTokens.ts';

type ServiceAccount = { client_email: string; private_key: string; token_uri: string };

const SCOPE = 'https://www.googleapis.com/auth/identitytoolkit';

/**
 * Sets a password in a real identity project. Accounts made here carry the person's own id, which is how their
 * tokens are recognised.
 */
export const setFirebasePassword = async (user: TokenUser, password: string) => {
  const { firebaseServiceAccountFile, firebaseProjectId, firebaseAccountsUrl } = settings.identity;
  if (!firebaseServiceAccountFile)
    throw new Error(
      'MORVELA_FIREBASE_SERVICE_ACCOUNT must name a key file: without it no password can be set',
    );
  const account = JSON.parse(await readFile(firebaseServiceAccountFile, 'utf8')) as ServiceAccount;
  const accessToken = await fetchAccessToken(account);
  const project = `${firebaseAccountsUrl}/v1/projects/${firebaseProjectId}`;
  const updated = await post(`${project}/accounts:update`, { localId: user.id, password }, accessToken);
  if (updated.ok) return;
  const { error } = (await updated.json()) as { error?: { message?: string } };
  if (!error?.message?.startsWith('USER_NOT_FOUND')) throw refused(error?.message);
  const details = {
    localId: user.id,
    email: user.email,
    displayName: user.name,
    emailVerified: true,
    password,
  };
  const created = await post(`${project}/accounts`, details, accessToken);
  if (!created.ok) throw refused(await created.text());
};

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

const post = (url: string, body: object, accessToken: string) =>
  fetch(url, {
    method: 'POST',
    headers: { authorization: `Bearer ${accessToken}`, 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });

const refused = (reason = 'no reason given') => new Error(`The identity provider refused: ${reason}`);
