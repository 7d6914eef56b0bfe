import { decodeJwt } from 'jose';

/**
 * When a JSON Web Token ends (in seconds since the epoch) and who issued it. The signature isn't checked: trust these
 * claims only as far as you trust whoever gave you the token.
 */
export function readTokenClaims(token: string): { expiration: number | undefined; url: string | undefined } {
  const { exp, iss } = decodeJwt(token);
  return { expiration: exp, url: iss };
}
