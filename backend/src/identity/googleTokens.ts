import { createRemoteJWKSet, type JWTVerifyGetKey, jwtVerify } from 'jose';
import { settings } from '../settings.ts';

let keys: { url: string; verifyWith: JWTVerifyGetKey } | undefined;

/** The verified address behind a Google ID token, or null when the token is not one made for us. */
export const readGoogleToken = async (idToken: string) => {
  const { googleClientIds, googleKeysUrl } = settings.identity;
  if (googleClientIds.length === 0) return null;
  if (keys?.url !== googleKeysUrl)
    keys = { url: googleKeysUrl, verifyWith: createRemoteJWKSet(new URL(googleKeysUrl)) };
  const { payload } = await jwtVerify(idToken, keys.verifyWith, {
    issuer: ['https://accounts.google.com', 'accounts.google.com'],
    audience: googleClientIds,
    algorithms: ['RS256'],
    requiredClaims: ['sub', 'exp', 'email'],
  });
  if (payload.email_verified !== true) return null;
  return { googleId: payload.sub ?? '', email: String(payload.email).toLowerCase() };
};
