import type { AbortableRequest } from '@pelora/async';
import type { AuthorizationResult } from '@pelora/vcs-api';

import type { AuthorizationProfile, AuthorizationRequests, CertificateTrustApi } from '../contracts';
import type { ProfilesRegistry } from '../profiles/ProfilesRegistry';

export type AuthorizationServerOptions = {
  serverApi: AuthorizationRequests;
  profilesRegistry: ProfilesRegistry;
  /** Without it every certificate passes. */
  certificateTrustApi?: Pick<CertificateTrustApi, 'confirmProfileCertificate' | 'waitUntilReady'>;
  /** The identity provider's name for this client; only "oauth" profiles need it. */
  clientId?: string;
};

const settled = <Result>(promise: Promise<Result>): AbortableRequest<Result> => ({ promise, abort: () => {} });
const failed = (message: string) => settled<never>(Promise.reject(new Error(message)));

/** The service's only way to a server. It picks the request that fits the profile's strategy. */
export class AuthorizationServerApi {
  constructor(private readonly options: AuthorizationServerOptions) {}

  /** Before that the browser may refuse any request. */
  async waitUntilReady(): Promise<void> {
    await this.options.certificateTrustApi?.waitUntilReady();
  }

  async checkAvailability({ serverUrl }: AuthorizationProfile): Promise<void> {
    await this.options.serverApi.requestServerIpWithTimeLog({ serverUrl }).promise;
  }

  /** May ask the user. */
  checkCertificateTrust({ authorizationKey, serverUrl }: AuthorizationProfile): AbortableRequest<void> {
    const { certificateTrustApi, profilesRegistry } = this.options;
    if (!certificateTrustApi) return settled(Promise.resolve());
    const profileId = profilesRegistry.getProfileId(authorizationKey);
    if (profileId === undefined) return failed('Authorization profile not found');
    return certificateTrustApi.confirmProfileCertificate({ profileId, serverUrl });
  }

  login(
    { serverUrl }: AuthorizationProfile,
    { login, password }: { login: string; password: string },
  ): Promise<AuthorizationResult> {
    return this.options.serverApi.requestJwtToken({ serverUrl, name: login, password }).promise;
  }

  refresh({ serverUrl, strategy }: AuthorizationProfile, refreshToken: string): AbortableRequest<AuthorizationResult> {
    const { serverApi, clientId } = this.options;
    if (strategy !== 'oauth') return serverApi.requestAuthRefresh({ serverUrl, refreshToken });
    if (!clientId) return failed('clientId is required to refresh OAuth tokens');
    return serverApi.explicit.refreshOAuthTokens({ serverUrl, refreshToken, clientId });
  }

  /** Only the identity provider revokes; a sign-in by password ends when the client drops its tokens. */
  async logout({ serverUrl, strategy }: AuthorizationProfile, refreshToken: string): Promise<void> {
    const { serverApi, clientId } = this.options;
    if (strategy === 'loginPassword') return;
    if (!clientId) throw new Error('clientId is required to logout OAuth profile');
    await serverApi.explicit.logout({ serverUrl, clientId, token: refreshToken }).promise;
  }
}
