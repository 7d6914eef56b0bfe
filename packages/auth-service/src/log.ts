import { createFeatureLogger } from '@pelora/features';

/** Never give it an authorization key or a token id: both are hashes over the password. */
export const createAuthorizationLogger = (name: string) => createFeatureLogger(`AuthorizationService: ${name}`);
