import { createRemoteJWKSet, errors, type JWTPayload, jwtVerify, type JWTVerifyGetKey, SignJWT } from 'jose';
import { querySystem } from '../database/database.ts';
import { isUuid } from '../database/isUuid.ts';
import { notSignedIn, Refusal } from '../http/refusals.ts';
import { REVOKED } from '../http/revoked.ts';
import { settings } from '../settings.ts';
import { keyFor } from './installSecret.ts';

export const ID_TOKEN_SECONDS = 3600;
const LOCAL_PROJECT = 'morvela-local';
const REMEMBERED_TOKENS = 5000;

export type IdentityClaims = {
  userId: string;
  /** Seconds since 1970, like every time in a token. */
  signedInAt: number;
  expiresAt: number;
};

type TokenKeys = { project: string; algorithm: string; verifyWith: JWTVerifyGetKey; signWith: Buffer | null };

let keys: TokenKeys | undefined;
const verifiedTokens = new Map<string, IdentityClaims>();

/** With a real project, its published keys; else one of our own. */
export const openTokenKeys = () => {
  verifiedTokens.clear();
  const { firebaseProjectId, firebaseKeysUrl } = settings.identity;
  if (firebaseProjectId) {
    const verifyWith = createRemoteJWKSet(new URL(firebaseKeysUrl));
    keys = { project: firebaseProjectId, algorithm: 'RS256', verifyWith, signWith: null };
    return;
  }
  const signWith = keyFor('sign-ins');
  keys = { project: LOCAL_PROJECT, algorithm: 'HS256', verifyWith: async () => signWith, signWith };
};

const openKeys = () => {
  if (!keys) throw new Error('The token keys are not open');
  return keys;
};

const issuerOf = (project: string) => `https://securetoken.google.com/${project}`;

export type TokenUser = { id: string; email: string; name: string };

export const issueIdToken = (
  user: TokenUser,
  { provider = 'password', signedInAt = new Date(), lifeSeconds = ID_TOKEN_SECONDS } = {},
) => {
  const { project, algorithm, signWith } = openKeys();
  if (!signWith) throw new Error('The identity provider issues the tokens');
  const now = Math.floor(Date.now() / 1000);
  return new SignJWT({
    name: user.name,
    user_id: user.id,
    // With its fraction: a sign-in may be followed by a new password within the same second.
    auth_time: signedInAt.getTime() / 1000,
    email: user.email,
    email_verified: true,
    firebase: { identities: { email: [user.email] }, sign_in_provider: provider },
  })
    .setProtectedHeader({ alg: algorithm, typ: 'JWT' })
    .setIssuer(issuerOf(project))
    .setAudience(project)
    .setSubject(user.id)
    .setIssuedAt(now)
    .setExpirationTime(now + lifeSeconds)
    .sign(signWith);
};

/** Signature, issuer, audience and expiry. A token seen before only needs its expiry looked at again. */
export const verifyIdToken = async (token: string): Promise<IdentityClaims> => {
  const known = verifiedTokens.get(token);
  if (known) {
    if (known.expiresAt * 1000 > Date.now()) return known;
    verifiedTokens.delete(token);
    throw expired();
  }
  const claims = await verify(token);
  if (verifiedTokens.size >= REMEMBERED_TOKENS) {
    const [oldest] = verifiedTokens.keys();
    if (oldest) verifiedTokens.delete(oldest);
  }
  verifiedTokens.set(token, claims);
  return claims;
};

const verify = async (token: string): Promise<IdentityClaims> => {
  const { project, algorithm, verifyWith, signWith } = openKeys();
  const { payload } = await jwtVerify(token, verifyWith, {
    issuer: issuerOf(project),
    audience: project,
    algorithms: [algorithm],
    requiredClaims: ['sub', 'exp', 'auth_time'],
  }).catch((error: unknown) => {
    throw toRefusal(error);
  });
  const userId = signWith ? payload.sub : await findOwner(payload);
  if (!userId) throw notSignedIn(REVOKED.noUser);
  return { userId, signedInAt: Number(payload.auth_time), expiresAt: Number(payload.exp) };
};

/**
 * Accounts that a shared identity project has for other reasons carry other ids. They are recognised by their address,
 * once somebody has proved to the provider that it is theirs.
 */
const findOwner = async ({ sub, email, email_verified: isVerified }: JWTPayload) => {
  const { rows } = await querySystem<{ id: string }>(
    'find-token-owner',
    'select id from users where id = $1 or email = $2 order by id = $1 desc nulls last limit 1',
    [isUuid(sub ?? '') ? sub : null, isVerified === true ? String(email).toLowerCase() : null],
  );
  return rows[0]?.id;
};

const expired = () => notSignedIn('Your session has expired. Please sign in again.', 'TOKEN_EXPIRED');

const toRefusal = (error: unknown) => {
  if (error instanceof errors.JWTExpired) return expired();
  // Without the provider's keys nothing can be said about the token: ending the session would be wrong.
  if (!(error instanceof errors.JOSEError) || error instanceof errors.JWKSTimeout)
    return new Refusal(503, 'Sign-ins cannot be checked right now. Please try again in a moment.');
  return notSignedIn('Your sign-in could not be verified. Please sign in again.');
};
