import { StoreGuard } from '@pelora/framework';
import { isValidString } from '@pelora/utils';

import type {
  AuthorizationDenialReason,
  AuthorizationKey,
  AuthorizationProfile,
  ExternalOAuthTokens,
  StartAuthorizationOptions,
} from '../contracts';
import type { AuthorizationModel } from '../machine/AuthorizationServiceModel';
import { isEmptyRegularToken } from '../tokens/regularToken';
import type { AuthorizationDependencies } from './dependencies';

type GuardContext = { instance: AuthorizationModel; dependencies: AuthorizationDependencies };
export type Verdict = { allowed: true } | { allowed: false; reason: AuthorizationDenialReason };
export type ProfileWish = { authorizationKey: AuthorizationKey };

const ALLOWED: Verdict = { allowed: true };
const createDenial = (reason: AuthorizationDenialReason): Verdict => ({ allowed: false, reason });

abstract class AuthorizationGuard<Input> extends StoreGuard<GuardContext, Input> {
  abstract override check(input: Input): Verdict;

  /** A running sign-in or refresh forbids nothing: newer wishes overtake it. */
  protected checkProcessState(): Verdict {
    if (this.instance.hasIdleOrInitializing) return createDenial('NOT_INITIALIZED');
    return this.instance.isInitialized ? ALLOWED : createDenial('ACTION_NOT_ALLOWED');
  }

  protected checkProfile(
    { authorizationKey }: ProfileWish,
    check: (profile: AuthorizationProfile) => Verdict,
  ): Verdict {
    const profile = this.dependencies.coreApi.profilesRegistry.getAuthorizationProfile(authorizationKey);
    return profile ? check(profile) : createDenial('PROFILE_NOT_FOUND');
  }

  protected checkStateAndProfile(wish: ProfileWish, check: (profile: AuthorizationProfile) => Verdict): Verdict {
    const state = this.checkProcessState();
    return state.allowed ? this.checkProfile(wish, check) : state;
  }
}

export class ProcessStateGuard extends AuthorizationGuard<void> {
  check(): Verdict {
    return this.checkProcessState();
  }
}

export type StartWish = ProfileWish & { options?: StartAuthorizationOptions };

export class CanStartAuthorizationGuard extends AuthorizationGuard<StartWish> {
  check({ options, ...wish }: StartWish): Verdict {
    return this.checkStateAndProfile(wish, ({ strategy }) => {
      if (options) return options.strategy === strategy ? ALLOWED : createDenial('STRATEGY_MISMATCH');
      const needsPassword = strategy === 'loginPassword' && isEmptyRegularToken(this.instance.regularAuth);
      return needsPassword ? createDenial('MISSING_TOKEN_PROVIDER') : ALLOWED;
    });
  }
}

export class CanActivateProfileWithoutAuthorizationGuard extends AuthorizationGuard<ProfileWish> {
  check(wish: ProfileWish): Verdict {
    const { tokenCollection } = this.dependencies.coreApi;
    return this.checkStateAndProfile(wish, ({ authorizationKey }) =>
      tokenCollection.hasAvailableRegularToken(authorizationKey) ? createDenial('ACTION_NOT_ALLOWED') : ALLOWED,
    );
  }
}

export class CanLogoutProfileGuard extends AuthorizationGuard<ProfileWish> {
  check(wish: ProfileWish): Verdict {
    return this.checkStateAndProfile(wish, () => ALLOWED);
  }
}

export class CanStopAuthorizationGuard extends AuthorizationGuard<void> {
  check(): Verdict {
    if (this.instance.hasIdleOrInitializing) return createDenial('NOT_INITIALIZED');
    return this.instance.hasInFlight ? ALLOWED : createDenial('ACTION_NOT_ALLOWED');
  }
}

export type ExternalTokensWish = ProfileWish & { tokens: ExternalOAuthTokens };

export class ExternalOAuthTokensGuard extends AuthorizationGuard<ExternalTokensWish> {
  check({ tokens, ...wish }: ExternalTokensWish): Verdict {
    return this.checkProfile(wish, (profile) => {
      if (profile.strategy !== 'oauth') return createDenial('STRATEGY_MISMATCH');
      return hasValidExternalOAuthTokens(profile, tokens) ? this.checkProcessState() : createDenial('INVALID_TOKENS');
    });
  }
}

function hasValidExternalOAuthTokens(
  profile: AuthorizationProfile,
  { accessToken, refreshToken, origin, serverUrl }: Partial<ExternalOAuthTokens>,
): boolean {
  const expiresIn = accessToken?.expiresIn ?? 0;
  return (
    [accessToken?.token, refreshToken, serverUrl].every(isValidString) &&
    Number.isFinite(expiresIn) &&
    expiresIn > 0 &&
    serverUrl === profile.serverUrl &&
    origin === serverUrl
  );
}
