import type { RegularToken, ReserveToken } from '../contracts';
import { isAvailableRegularToken } from './regularToken';

export const parseUrl = (text: string): URL | undefined => (URL.canParse(text) ? new URL(text) : undefined);

/** The host of a whole URL; any other text stays as it is. */
export const normalizeTokenOrigin = (origin: string): string => parseUrl(origin)?.host || origin;

function toHttpOrigin(address: string | undefined, assumedScheme: string): string | undefined {
  if (!address) return undefined;
  const url = parseUrl(address.includes('://') ? address : `${assumedScheme}://${address}`);
  if (url?.protocol !== 'https:' && url?.protocol !== 'http:') return undefined;
  // A whole name may end with the dot of the root.
  return url.origin.replace(/\.(?=:\d+$|$)/, '');
}

/** An address without a scheme matches both "https://" and "http://"; those two never match each other. */
export function isSameServerOrigin(first: string | undefined, second: string | undefined): boolean {
  return ['https', 'http'].some((scheme) => {
    const origin = toHttpOrigin(first, scheme);
    return origin !== undefined && origin === toHttpOrigin(second, scheme);
  });
}

export const isRegularTokenForOrigin = (token: RegularToken, server: string | undefined): boolean =>
  isAvailableRegularToken(token) && isSameServerOrigin(token.origin, server);

export const isReserveTokenForOrigin = (token: ReserveToken, server: string | undefined): boolean =>
  token.isExist && isSameServerOrigin(token.origin, server);
