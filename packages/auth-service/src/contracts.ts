import type { AbortableRequest } from '@pelora/async';
import type { ExecutableAction, OperationAction, StorePublicApi } from '@pelora/framework';
import type { AuthorizationResult } from '@pelora/vcs-api';

// Tokens

/**
 * Names one profile together with its server and login. It is a fast hash over the password among others, so it must
 * never reach a log.
 */
export type AuthorizationKey = string;

/** `expiresIn` is a moment, in seconds since the epoch. */
export type AccessToken = { token: string; expiresIn: number };

export type EmptyRegularToken = { exist: 'nothing' };
/** What is left of a token after a restart. */
export type RefreshOnlyRegularToken = {
  exist: 'refreshOnly';
  tokenId: AuthorizationKey;
  origin: string;
  refreshToken: string;
};
export type AvailableRegularToken = {
  exist: 'accessAndRefresh';
  tokenId: AuthorizationKey;
  origin: string;
  accessToken: AccessToken;
  refreshToken: string;
};
export type RefreshableRegularToken = RefreshOnlyRegularToken | AvailableRegularToken;
/** The token of one profile. */
export type RegularToken = EmptyRegularToken | RefreshableRegularToken;

/** The conference token of the live call; it serves where no account does. */
export type ReserveToken = { isExist: false } | { isExist: true; token: string; origin: string };

/** Keeps texts so that they can't be read from the disk. Give the token collection a space of its own. */
export type SecretStore = {
  set(key: string, secret: string): void;
  get(key: string): string | undefined;
  remove(key: string): void;
  keys(): string[];
};

// Profiles

export type AuthorizationStrategy = 'loginPassword' | 'oauth';
export type ProfileParameters = { profileId: string; serverUrl: string; login?: string; password?: string };
export type AuthorizationProfile = {
  authorizationKey: AuthorizationKey;
  serverUrl: string;
  strategy: AuthorizationStrategy;
};

export type ProfilesRegistryOptions = {
  strategy: AuthorizationStrategy;
  /** Calls `update` at once and after each change; returns the end of that. */
  subscribeToProfileChanges(update: (profiles: readonly ProfileParameters[]) => void): () => void;
};

// The authorization service

export type AuthorizationErrorCode =
  | 'SERVER_UNAVAILABLE'
  | 'INVALID_CREDENTIALS'
  | 'TOKEN_REFRESH_FAILED'
  | 'CERTIFICATE_CHECK_FAILED'
  | 'ACTIVE_AUTH_MISSING'
  | 'INIT_FAILED'
  | 'CANCELLED'
  | 'UNKNOWN';

export type AuthorizationDenialReason =
  | 'NOT_INITIALIZED'
  | 'PROFILE_NOT_FOUND'
  | 'ACTION_NOT_ALLOWED'
  | 'MISSING_TOKEN_PROVIDER'
  | 'INVALID_TOKENS'
  | 'STRATEGY_MISMATCH'
  | 'STALE_OPERATION'
  | 'INVALID_REGULAR_TOKEN';

/** "success" says that the action was carried out; how a sign-in went is in the service's state. */
export type AuthorizationActionResult =
  { type: 'success'; value?: undefined } | { type: 'error'; error: AuthorizationDenialReason };

export type GetLoginPasswordTokens = (request: {
  authorizationKey: AuthorizationKey;
  serverUrl: string;
  reason: 'initialAuthorization' | 'refreshTokenExpired';
}) => { login: string; password: string };

export type StartAuthorizationOptions =
  { strategy: 'loginPassword'; getLoginPasswordTokens: GetLoginPasswordTokens } | { strategy: 'oauth' };

/** From the identity provider. `origin` and `serverUrl` must both be the profile's address, letter for letter. */
export type ExternalOAuthTokens = AuthorizationResult & { serverUrl: string };

/** Observable. */
export type AuthorizationState = {
  getActiveAuthorizationKey(): AuthorizationKey | undefined;
  getAuthorizationError(): AuthorizationErrorCode | undefined;
  getAvailableRegularAuth(): AvailableRegularToken | undefined;
  getAvailableRegularTokenId(): AuthorizationKey | undefined;
  hasInitializing(): boolean;
  hasInitFailed(): boolean;
  /** False after a failed initialisation too. */
  hasInitialized(): boolean;
  /** Initialised, and nothing has been decided for a profile. It ends with the first start or activation. */
  hasReady(): boolean;
  hasCheckingServer(): boolean;
  hasWaitingServer(): boolean;
  hasAuthorizing(): boolean;
  hasRefreshing(): boolean;
  /** One of the four above. A refresh in the background doesn't count. */
  hasInFlight(): boolean;
  hasAuthorized(): boolean;
  hasUnauthorized(): boolean;
  hasFailed(): boolean;
  hasTokenRefreshFailed(): boolean;
  hasCertificateCheckFailed(): boolean;
  hasAvailableRegularAuth(): boolean;
  hasAvailableReserveAuth(): boolean;
  hasAvailableRegularAuthByOrigin(origin: string | undefined): boolean;
  hasAvailableReserveAuthByOrigin(origin: string | undefined): boolean;
  hasAvailableAnyAuthByOrigin(origin: string | undefined): boolean;
  hasCanRetryInitialize(): boolean;
  hasCanRetryAuthorization(): boolean;
  hasCanStartNewAuthFlow(): boolean;
  /** Does nothing unless the initialisation has failed. */
  retryInitialize(): void;
};

type ForProfile<More = unknown> = { authorizationKey: AuthorizationKey } & More;
type ResultAction<Parameters> = ExecutableAction<Parameters, AuthorizationActionResult>;

/** All but the last have taken effect, up to their first request, when `execute` returns. */
export type AuthorizationActions = {
  startAuthorizationForProfile: ResultAction<ForProfile<{ options?: StartAuthorizationOptions }>>;
  /** Refused while the profile holds a token: log it out first. */
  activateProfileWithoutAuthorization: ResultAction<ForProfile>;
  logoutProfile: ResultAction<ForProfile>;
  stopAuthorization: ResultAction<void>;
  completeExternalOAuthAuthorization: ResultAction<ForProfile<{ tokens: ExternalOAuthTokens }>>;
  saveExternalOAuthTokens: ResultAction<ForProfile<{ tokens: ExternalOAuthTokens }>>;
  /** `signal` ends one request, `cancel()` all of them. */
  requestProfileAccessToken: ExecutableAction<ForProfile<{ signal: AbortSignal }>, string | undefined>;
};

export type AuthorizationService = StorePublicApi<AuthorizationState, AuthorizationActions>;

/** What the service needs of `ServerApi`. */
export type AuthorizationRequests = {
  requestServerIpWithTimeLog(call: { serverUrl: string }): AbortableRequest<unknown>;
  requestJwtToken(call: { serverUrl: string; name: string; password: string }): AbortableRequest<AuthorizationResult>;
  requestAuthRefresh(call: { serverUrl: string; refreshToken: string }): AbortableRequest<AuthorizationResult>;
  explicit: {
    refreshOAuthTokens(call: {
      serverUrl: string;
      refreshToken: string;
      clientId: string;
    }): AbortableRequest<AuthorizationResult>;
    logout(call: { serverUrl: string; token: string; clientId: string }): AbortableRequest<void>;
  };
};

/** What the service needs of a SIP connection. */
export type ConferenceConnection = {
  /** Observable. */
  getConferenceToken(): string | undefined;
  getSipServerUrl(): string | undefined;
  /** Returns the end of the subscription. */
  subscribeEnterConference(listeners: { onEnterConference(): void; onLeaveConference(): void }): () => void;
  /** Told of every token that a server has refused. */
  refuseConferenceToken(token: string): void;
};

// Certificate trust

/** `origin` is a host, with its port where that isn't the default one. */
export type Certificate = { origin: string; fingerprint256: string };
export type RegularCertificate = Certificate & { profileId: string };

export type CertificateProbeAnswer =
  { status: 'VALID' | 'OUT_OF_DATE' | 'REJECTED' } | { status: 'REQUIRES_CONFIRMATION'; fingerprint256: string };

export type CertificateQuestion = {
  serverUrl: string;
  fingerprint256: string;
  /** The user has confirmed only others of that server, or none though a login is kept for it. */
  isSuspicious: boolean;
};

export type CertificateTrustCoreApi = {
  hideAllNotifications(): void;
  hideSslCertificateConfirmation(): void;
  showFailedToSaveCertificateTrust(): void;
  /** Resolves for "Yes" and rejects otherwise. */
  showSslCertificateConfirmation(question: CertificateQuestion): Promise<unknown>;
  /** The address of the current profile. Observable. */
  getCurrentServer(): string | undefined;
  /** The addresses for which any profile keeps a login, also one that isn't in use. */
  getLoginServers(): readonly string[];
  subscribeProfileIds(listener: (profileIds: string[]) => void, options: { fireImmediately: boolean }): () => void;
};

export type CertificateTrustServerApi = {
  /** `serverUrl` is a host. */
  checkSslCertificate(server: { serverUrl: string }): AbortableRequest<CertificateProbeAnswer>;
  /** Tells the shell. Once this resolves, the page's requests to that server go through, or no longer do. */
  sendCertificateConfirmation(confirmation: Certificate & { isConfirmed: boolean }): Promise<void>;
};

export type CertificateTrustStorageApi = {
  open(): Promise<void>;
  close(): void;
  getAll(): Promise<RegularCertificate[]>;
  put(record: RegularCertificate): Promise<void>;
  delete(profileIds: readonly string[]): Promise<void>;
};

export type ProfileServer = { profileId: string; serverUrl: string };

/** Observable. */
export type CertificateTrustState = {
  /** For a form that is left without saving. */
  clearDraftCertificate(): void;
  /** The fingerprint of the certificate that the user has confirmed for that profile. */
  getConfirmedFingerprint(profileId: string): string | undefined;
  hasLoading(): boolean;
  hasNotSynced(): boolean;
  /**
   * The stored trust is loaded, or the storage has failed, and requests to the current profile's server go through. That
   * may take a moment again when another profile becomes the current one.
   */
  hasReady(): boolean;
  hasSyncError(): boolean;
  hasSyncInProgress(): boolean;
  hasSynced(): boolean;
};

/** The checks fail with a `CertificateTrustError` or the cancel error. */
export type CertificateTrustActions = {
  /** Asks where needed, and keeps the answer as the draft. */
  checkDraftSslCertificate: OperationAction<{ serverUrl: string }>;
  /** Asks where needed, and stores the answer for the profile. */
  checkProfileSslCertificate: OperationAction<ProfileServer>;
  /** Asks where needed, and stores nothing. */
  checkSessionSslCertificate: OperationAction<ProfileServer>;
  /** Never asks. */
  checkSslCertificate: OperationAction<ProfileServer>;
  /** Gives the draft to the profile. Without a draft for that server it forgets the profile's trust. */
  commitDraftCertificate: ExecutableAction<ProfileServer>;
};

export type CertificateTrustManager = StorePublicApi<CertificateTrustState, CertificateTrustActions>;

/** The manager's actions as requests. */
export type CertificateTrustApi = {
  /** Resolves once the manager's `hasReady` holds. */
  waitUntilReady(): Promise<void>;
  confirmProfileCertificate(profile: ProfileServer): AbortableRequest<void>;
  verifyProfileCertificate(profile: ProfileServer): AbortableRequest<void>;
  confirmServerCertificate(server: { serverUrl: string }): AbortableRequest<void>;
  rememberConfirmedCertificate(profile: ProfileServer): void;
};
