import type {
  AuthorizationActionResult,
  AuthorizationDenialReason,
  AuthorizationKey,
  GetLoginPasswordTokens,
} from '../contracts';
import { createAuthorizationLogger } from '../log';
import type { AuthorizationModel } from '../machine/AuthorizationServiceModel';
import type { ProfilesRegistry } from '../profiles/ProfilesRegistry';
import type { AuthorizationProfileRegistry } from '../registries/AuthorizationProfileRegistry';
import type { OperationRegistry } from '../registries/OperationRegistry';
import type { TokenRequestRegistry } from '../registries/TokenRequestRegistry';
import type { TokenCollectionRegistry } from '../tokens/TokenCollectionRegistry';
import type { AuthorizationServerApi } from './AuthorizationServerApi';

/** What all flows of one service share. */
export type FlowContext = {
  model: AuthorizationModel;
  serverApi: AuthorizationServerApi;
  profilesRegistry: ProfilesRegistry;
  tokens: TokenCollectionRegistry;
  registrations: AuthorizationProfileRegistry;
  operations: OperationRegistry;
  tokenRequests: TokenRequestRegistry;
  /** Who knows a profile's password. The entry goes with the first failed login, so none is tried twice. */
  providers: Map<AuthorizationKey, GetLoginPasswordTokens>;
  /** Profiles whose tokens from outside are being stored. Listeners of the collection run meanwhile. */
  tokenWrites: Set<AuthorizationKey>;
  /** Seconds before its end from which an access token is renewed. */
  timeBeforeTokenExpired: number;
};

export const log = createAuthorizationLogger('AuthorizationOperationService');

export const createSuccessResult = (): AuthorizationActionResult => ({ type: 'success' });
export const createErrorResult = (error: AuthorizationDenialReason): AuthorizationActionResult => ({
  type: 'error',
  error,
});
