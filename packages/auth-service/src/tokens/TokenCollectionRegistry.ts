import { createFeatureLogger } from '@pelora/features';

import type { AuthorizationKey, AuthorizationProfile, RegularToken } from '../contracts';
import { rebaseRegularTokenOrigin } from './regularToken';
import type { RegularTokenInput } from './RegularTokenCollection';
import type { TokenCollection } from './TokenCollection';

const log = createFeatureLogger('TokenCollectionRegistry');

/** The collection as the flows use it: they never wait for a save, and a failed one doesn't stop them. */
export class TokenCollectionRegistry {
  constructor(private readonly collection: TokenCollection) {}

  /** With the profile's address as its origin, whatever an earlier run stored. */
  getProfileRegularToken({ authorizationKey, serverUrl }: AuthorizationProfile): RegularToken {
    return rebaseRegularTokenOrigin(this.getRegularToken(authorizationKey), serverUrl);
  }

  getRegularToken(tokenId: AuthorizationKey): RegularToken {
    return this.collection.getRegularToken(tokenId);
  }

  setRegularToken(input: RegularTokenInput): void {
    this.collection.setRegularToken(input).catch((error: unknown) => log('failed to set regular token', error));
  }

  activateRegularToken(tokenId: AuthorizationKey): void {
    this.collection
      .activateRegularToken(tokenId)
      .catch((error: unknown) => log('failed to activate regular token', error));
  }

  clearRegularToken(tokenId: AuthorizationKey): void {
    this.collection.clearRegularToken(tokenId).catch((error: unknown) => log('failed to clear regular token', error));
  }
}
