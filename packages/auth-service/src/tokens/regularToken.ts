/*
 * Builds regular tokens and answers what can be done with them. A token is in one of three states,
 * told apart by `exist`: nothing, a refresh token alone, or an access token with it. The guards
 * narrow the type by that field, and the expiry checks build on them. No function here changes the
 * token it is given.
 */
import type { AuthorizationResult } from '@pelora/vcs-api';

import type {
  AccessToken,
  AuthorizationProfile,
  AvailableRegularToken,
  EmptyRegularToken,
  RefreshableRegularToken,
  RefreshOnlyRegularToken,
  RegularToken,
} from '../contracts';

export const createEmptyRegularToken = (): EmptyRegularToken => ({ exist: 'nothing' });

export function createRefreshOnlyRegularToken({
  tokenId,
  origin,
  refreshToken,
}: Omit<RefreshOnlyRegularToken, 'exist'>): RefreshOnlyRegularToken {
  return { exist: 'refreshOnly', tokenId, origin, refreshToken };
}

export function createAccessAndRefreshRegularToken({
  tokenId,
  origin,
  accessToken,
  refreshToken,
}: Omit<AvailableRegularToken, 'exist'>): AvailableRegularToken {
  return { exist: 'accessAndRefresh', tokenId, origin, accessToken, refreshToken };
}

/**
 * The token goes by the profile's address, since requests look it up by that. Its issuer may name the same server
 * otherwise than the user does.
 */
export function createProfileToken(
  { authorizationKey, serverUrl }: AuthorizationProfile,
  { accessToken, refreshToken }: AuthorizationResult,
): AvailableRegularToken {
  return createAccessAndRefreshRegularToken({
    tokenId: authorizationKey,
    origin: serverUrl,
    accessToken,
    refreshToken,
  });
}

/**
 * Gives back the same object when there is no origin to change, and otherwise a copy.
 */
export function rebaseRegularTokenOrigin(token: RegularToken, serverUrl: string): RegularToken {
  return isEmptyRegularToken(token) || token.origin === serverUrl ? token : { ...token, origin: serverUrl };
}

export const isEmptyRegularToken = (token: RegularToken): token is EmptyRegularToken => token.exist === 'nothing';

/**
 * Both states other than "nothing" carry a refresh token.
 */
export const isRefreshableRegularToken = (token: RegularToken): token is RefreshableRegularToken =>
  token.exist !== 'nothing';

export const isAvailableRegularToken = (token: RegularToken): token is AvailableRegularToken =>
  token.exist === 'accessAndRefresh';

/**
 * `expiresIn` is compared with the clock in Unix seconds, so it is a moment and not a duration.
 * With 1000 and a lead of 60, the answer is true from second 940 on.
 */
export function isAccessTokenExpiring({ expiresIn }: AccessToken, leadSeconds: number): boolean {
  return Math.floor(Date.now() / 1000) + leadSeconds >= expiresIn;
}

export const isAccessTokenExpired = (accessToken: AccessToken): boolean => isAccessTokenExpiring(accessToken, 0);

/**
 * A token without its access part needs a refresh whatever the lead, and an empty one never does,
 * having nothing to refresh with.
 */
export function needsRegularTokenRefresh(token: RegularToken, leadSeconds: number): boolean {
  if (isAvailableRegularToken(token)) return isAccessTokenExpiring(token.accessToken, leadSeconds);
  return token.exist === 'refreshOnly';
}
