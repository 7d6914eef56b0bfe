import type { ConferenceConnection } from '../contracts';
import type { AuthorizationServerApi } from '../flows/AuthorizationServerApi';
import type { ProfilesRegistry } from '../profiles/ProfilesRegistry';
import type { TokenCollection } from '../tokens/TokenCollection';

/** All that the service needs of the page besides the server. */
export type AuthorizationCoreApi = {
  profilesRegistry: ProfilesRegistry;
  tokenCollection: TokenCollection;
  /** Where the reserve token comes from. */
  connectionStateStores: readonly ConferenceConnection[];
  /** How often the active token is looked at. */
  refreshIntervalMs: number;
  /** Seconds before its end from which an access token is renewed. */
  timeBeforeTokenExpired: number;
};

export type AuthorizationDependencies = { serverApi: AuthorizationServerApi; coreApi: AuthorizationCoreApi };
