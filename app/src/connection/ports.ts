/*
 * Describes, in types alone, what a connection needs from the application around it and what it
 * tells in return. `ConnectionStateCoreApi` gathers the ports for media, notices, errors and
 * platform features, while the server requests, the login parameters and the options have types of
 * their own. Data comes in through `get` and `has` functions and through requests, and news goes
 * out through `on` and `show` callbacks. Much is optional, so a caller has to allow for a missing
 * group, and at times for a missing callback inside a group.
 */
import type { AbortableRequest } from '@pelora/async';
import type {
  DisconnectCause,
  ErrorValues,
  RemoteStreams,
  Resolution,
  SipConnector,
  SipConnectorOptions,
  SleepNews,
  Telvon,
  UseLicense,
} from '@pelora/voxlane';

import type { FailureText } from '../shared';
import type { AudioChannelsPort } from './audioChannels/audioChannelsPort';
import type { CallTypes, ConnectRequestParameters, FacadeSubscriber } from './contracts';

/** All that a connection reaches outside itself. An optional port that isn't given switches its feature off. */
export type ConnectionStateCoreApi = {
  Telvon: Telvon;
  /**
   * Gets the library as an argument and must return the connector itself, not a promise of it.
   */
  createSipConnector?: (library: { Telvon: Telvon }, options: SipConnectorOptions) => SipConnector;
  /**
   * A function, so the context can be asked for afresh at each call. Its result has the type that
   * `mediaStreamForCallRequester.request` takes.
   */
  getCallContext: () => CallContext;
  audioProcessor: AudioMixPort;
  userMedia: UserMediaPort;
  appSettings: { hasEnabledRemoteControlCamera(): boolean; hasEnabledRemoteControlMicrophone(): boolean };
  mediaNotifications: MediaNotificationsPort;
  connectionErrors: ConnectionErrorsPort;
  groupCallPort: GroupCallPort;
  effects?: ConnectionEffects;
  connectionReactions?: ConnectionReactionPorts;
  network?: NetworkPort;
  sleepNews?: SleepNews;
  mediaPlatform?: MediaPlatform;
  audioChannels?: AudioChannelsPort;
  /** Only for a connection that disconnects after its call, like `serverTrust`. */
  callPreparation?: CallPreparationPort;
  serverTrust?: ServerTrustPort;
  fetchInfoEffects?: FetchInfoEffectsPort;
  legacyFacadeBridge?: { attach: FacadeSubscriber };
};

/**
 * The three requests can be called off while they run. The `has` checks tell the kinds of failure
 * apart, so callers needn't know how the server layer represents its errors.
 */
export type ConnectionStateServerApi = {
  requestSipServerIp(sipServerUrl: string): AbortableRequest<ServerAddress>;
  /**
   * Name and password are required in the question but optional in the answer, so a caller must
   * cope with either one missing.
   */
  checkAuth(login: {
    name: string;
    password: string;
    serverUrl: string;
  }): AbortableRequest<{ name?: string; password?: string }>;
  fetchInfo(conference: {
    sipServerUrl: string;
    conference: string;
    pin?: string;
  }): AbortableRequest<{ number: string; password: string; sessionId?: string }>;
  createLdapForbiddenError?: () => unknown;
  /**
   * This and the next two take `unknown` because a promise can reject with any value; an
   * implementation has to narrow it before reading a field.
   */
  hasAuthenticationError(error: unknown): boolean;
  hasUnauthorizedError(error: unknown): boolean;
  hasForbiddenError(error: unknown): boolean;
};

/**
 * Only `ip` is certain. The other fields can be absent, and that has to be told apart from an
 * empty list or a false flag where it matters.
 */
export type ServerAddress = {
  ip: string;
  iceServers?: RTCIceServer[];
  remoteAddress?: string;
  maxAvailableResolution?: Resolution;
  /** The server works with unified-plan SDP. */
  unified?: boolean;
};

export type ConnectionStateConfiguration = {
  /** Throws when the profile is incomplete. */
  getConnectionParameters: () => ConnectRequestParameters;
  /**
   * Answers without throwing, unlike `getConnectionParameters`, so it can be asked while the
   * profile is still incomplete.
   */
  hasReadyForConnection: () => boolean;
};

export type ConnectionStateOptions = {
  appName: string;
  appVersion: string;
  browserName?: string;
  browserVersion?: string;
  /** Logs every event of the connector. */
  debug?: boolean;
  checkTelephonyRequestInterval?: number;
  timeoutBetweenAttempts?: number;
  /**
   * Decides whether `callPreparation` and `serverTrust` have a use, since both are meant only for
   * a connection of this kind.
   */
  shouldDisconnectAfterCall?: boolean;
};

/**
 * Every field is optional, so `{}` is a valid context and an absent flag reads as false in a
 * condition.
 */
type CallContext = {
  isScreencast?: boolean;
  sessionId?: string;
  isPresentationCall?: boolean;
  isScreenShareVideoSource?: boolean;
};

export type MediaDevice = 'camera' | 'microphone';

/**
 * The second half spells its method names by combination, so a text search for a full name doesn't
 * find it here. `mute` or `unmute`, `Audio` or `Video`, and one of two endings give 2 × 2 × 2 = 8
 * names, such as `unmuteVideoFromServer`. With the other lines the record requires 17 methods,
 * none of which takes an argument or returns a value.
 */
export type UserMediaPort = {
  mediaStreamForCallRequester: {
    /**
     * A plain promise can't be called off, which is why `cancelRequest` stands beside it.
     */
    request(context: CallContext): Promise<MediaStream>;
    /** Lets go of the camera. The tracks aren't stopped: the audio track serves every later call too. */
    cancelRequest(parameters?: { onFinally?: () => void }): void;
  };
  getVideoTrackForCall(): MediaStreamTrack | undefined;
  getMediaState(): { isFakeMic: boolean; isMutedAudio: boolean; isMutedVideo: boolean };
} & Record<
  | 'useRealMic'
  // These four change the local mute only.
  | `mute${'Audio' | 'Video'}FromUser`
  | `unmute${'Audio' | 'Video'}FromClient`
  | `${'mute' | 'unmute'}${'Audio' | 'Video'}${'FromServer' | 'ByServerIfServerControl'}`
  | `${'set' | 'unset'}ServerControl`
  | `${'block' | 'unblock'}VideoByServer`
  | `${'start' | 'stop'}RequestStatusPermission`,
  () => void
>;

/**
 * Tracks are addressed by the `id` given to `addTrack`, so the caller has to keep that id to mute,
 * adjust or remove the track later.
 */
type AudioMixPort = {
  addTrack(id: string, track: MediaStreamTrack): void;
  removeTrack(id: string): void;
  /**
   * A stopped browser track can't be started again and ends for everyone who holds the same
   * object. A track still in use elsewhere needs `removeTrack` instead.
   */
  stopAndRemoveTrack(id: string): void;
  muteTrack(id: string): void;
  unmuteTrack(id: string): void;
  /** From 0 to 100. */
  setVolume(id: string, volume: number): void;
  isExistTrack(id: string): boolean;
  isMutedTrack(id: string): boolean;
};

export type MediaNotificationsPort = {
  /** Resolves when the user agrees. */
  confirmEnable(device: MediaDevice): AbortableRequest<unknown>;
  showEnabled(device: MediaDevice): void;
  showDisabled(device: MediaDevice): void;
  showCameraPermissionDenied(): void;
  hideCallConfirmations(): void;
  hideMediaNotifications(): void;
};

/**
 * `Omit` has to come first: intersecting directly would demand a message that fits both types
 * instead of replacing the library's type with `FailureText`.
 */
type ToldErrorValues = Omit<ErrorValues, 'message'> & { message: FailureText };

export type ConnectionErrorsPort = {
  onWrongUserOrPassword(): void;
  onBadMediaError(values: ToldErrorValues): void;
  onNotFoundError(values: ToldErrorValues): void;
  onWsConnectionFailed(values: ToldErrorValues): void;
  onConnectServerFailedByLink(values: ToldErrorValues): void;
  onConnectServerFailed(values: ToldErrorValues): void;
};

export type GroupCallPort = {
  requestParticipants(parameters: {
    conference: string;
  }): AbortableRequest<readonly { number: string; isModerator: boolean; isOnline: boolean }[]>;
  requestStopConference(parameters: { conference: string; serverUrl?: string }): AbortableRequest<void>;
  hasNotSupportedError(error: unknown): boolean;
  onGroupCallError(failure: { cause: unknown; message: FailureText }): void;
  onMeetingCancelStart(): void;
  onMeetingCancelError(failure: { cause: string; message: FailureText }): void;
  /**
   * May be missing even when the port is given, so it has to be called with `?.()`.
   */
  onCancelModerationSubscription?: () => void;
};

export type AutoConnectEventName =
  'before-attempt' | 'success' | 'failed-all-attempts' | 'limit-reached-attempts' | 'stop-attempts-by-error';

type CallProgressEffects = {
  onBeforeProgressCall(number: string): void;
  onEnterConference(progress: { isSuccessProgressCall: boolean }): void;
  onSuccessProgressCall(progress: { isPurgatory: boolean }): void;
  onEnterPurgatory(): void;
  onFailProgressCall(): void;
  onEndedCall(): void;
  onFinishProgressCall(): void;
};

/**
 * The first four are required once `effects` is given, but `callProgress` is optional twice over:
 * the group may be missing and so may each callback in it. A call therefore looks like
 * `effects?.callProgress?.onEndedCall?.()`.
 */
export type ConnectionEffects = {
  onAutoConnectEvent(name: AutoConnectEventName): void;
  onRemoteStreamsChanged(streams: RemoteStreams): void;
  onMainStreamHealthChanged(health: { isProblem: boolean; localPorts: number[] }): void;
  onLicenseChanged(types: CallTypes & { license?: UseLicense }): void;
  callProgress?: Partial<CallProgressEffects>;
};

/**
 * Each group can be left out by itself. Within a given group the methods are required, except
 * `onAccountDeletedFromServer`.
 */
export type ConnectionReactionPorts = {
  autoConnect?: {
    isReadyForRegistration(): boolean;
    /**
     * Either credential may be undefined, so a comparison with the login in use must allow for a
     * profile that isn't filled in.
     */
    getProfileCredentials(): { identityNumber?: string; registrationPassword?: string };
    /** What calls for a new registration when it changes. */
    getMutableConnectionFields(): object;
    /** Asks the server anew for the number and the password. */
    loadProfile(): void;
  };
  role?: { onPromotedToParticipant(): void; muteAudioFromUser(): void; muteVideoFromUser(): void };
  callLifecycle?: { onCallEndedOrFailed(): Promise<void> };
  callTermination?: {
    showNoAnswer(): void;
    /** Blames the codecs. */
    showCallEndedFromServer(): void;
    showRemotePartyUnavailable(): void;
    showDisconnectCause(cause: DisconnectCause): void;
    showCallLost(): void;
  };
  unstableConnection?: { show(): void; hide(): void };
  connectedErrors?: { hideConnectionErrors(): void };
  account?: {
    /** Asks the server whether it refuses the stored login, and never rejects. */
    hasRefusedLogin(): Promise<boolean>;
    showCredentialsChangedFromServer(): void;
    showAccountDeletedFromServer(): void;
    resetEnteredPassword(): void;
    onAccountDeletedFromServer?: () => void;
    hideConnectionErrors(): void;
  };
};

/**
 * Each method returns a function that ends its watch; the subscriber has to keep it. The first
 * handler gets no data and must look up the interfaces itself if it needs them.
 */
export type NetworkPort = {
  onChangeNetworkInterfaces(handler: () => void): () => void;
  onChangeNetworkOnlineStatus(handler: (isOnline: boolean) => void): () => void;
};

/** Gets the failures of a reaction's asynchronous work; without it they are dropped. */
type Reporting = { onError?: (error: unknown) => void };
type MediaSource = { getSourceId(): string | undefined; hasSourceType(): boolean };

/**
 * Leaving out a group switches off that platform feature alone. Groups joined with `Reporting`
 * also take an `onError`, without which a failure of their asynchronous work goes unnoticed.
 */
export type MediaPlatform = {
  sourceRemoval?: Reporting & {
    camera?: MediaSource;
    screen?: MediaSource;
    hideShareErrors(): void;
    hasDeviceSettingsStepActive(): boolean;
    showSourceNotAvailable(): void;
  };
  presentationStop?: Reporting & {
    hasPresentationSecondStreamCall(): boolean;
    showStoppedPresentationFromServer(): void;
  };
  orientation?: { screenLockOrientation(orientation: 'landscape' | 'portrait'): void };
  noSleep?: { enable(): void; disable(): void };
  /**
   * The promise stands for the click, so what follows it may never run if the user ignores the
   * notice. Taking the notice back is a separate call.
   */
  incomingNotification?: Reporting & {
    getCallerName(): string;
    /** Resolves when the user clicks the notice. */
    sendIncomingCallNotification(name: string): Promise<unknown>;
    withdrawIncomingCallNotification(): void;
    showWindow(options: { isByUser: boolean }): void;
  };
  /**
   * `numberToCall` may be undefined while `callToServerByNumber` needs a string, so a click can
   * lead to a call back only after that check.
   */
  missedNotification?: Reporting & {
    getCallerData(): { userName: string; numberToCall?: string };
    /** Resolves when the user clicks the notice. */
    sendMissedCallNotification(userName: string): Promise<unknown>;
    callToServerByNumber(number: string): unknown;
  };
  /**
   * The `url` is a fixed value, while the output device and the two conditions are functions, so
   * their answers can differ from one ring to the next.
   */
  ringtone?: Reporting & {
    url: string;
    getAudioOutputDeviceId(): string | undefined;
    hasPlayRingtoneOnIncomingCall(): boolean;
    hasActiveIncomingDialog(): boolean;
  };
  videoTracks?: { getShareVideoTrack(): MediaStreamTrack | undefined; hasScreenShareVideoSource(): boolean };
  restoreWindow?: { hasAutoAnswerAndNotVisible(): boolean; showWindow(): void };
  /**
   * Takes both flags together, so a change of one still has to send the current value of the
   * other.
   */
  trayIcon?: { sendChangeTrayIcon(state: { isCallActive: boolean; isShareInProgress: boolean }): void };
  callStatusIpc?: { sendCallStatus(status: { isCallActive: boolean }): void };
  shareAudio?: { getShareMediaStream(): MediaStream | undefined; hasEnabledCaptureAudio(): boolean };
  interpreterError?: {
    isInterpreter(): boolean;
    hasAvailableChannels(): boolean;
    hasPrivateAudioChannel(): boolean;
    hideCallErrors(): void;
    showInterpreterMustBeParticipant(): void;
  };
  showWindow?: { showWindow(): void };
  screenShareWindow?: Reporting & {
    hasParticipantOrPresentationMainStreamCall(): boolean;
    hasEntireScreenSource(): boolean;
    minimizeWindow(): void;
    notifyScreenShareStarted(): Promise<unknown>;
    notifyScreenShareStopped(): Promise<unknown>;
    showWindow(): void;
  };
};

/**
 * Both waits are abortable, so a call given up meanwhile doesn't have to sit them out. Their
 * failures fit `onPreparationError`, which accepts any value.
 */
export type CallPreparationPort = {
  onCallStart(): void;
  prepareCall(): AbortableRequest<unknown>;
  waitCallReadiness(): AbortableRequest<unknown>;
  onPreparationError(error: unknown): void;
  releaseCallPreparation(): void;
};

export type ServerTrustPort = {
  /** Resolves when the user trusts the server. */
  confirmServer(server: { serverUrl: string }): AbortableRequest<unknown>;
  /**
   * The reason is `unknown`, as with any rejected promise, so it can't be shown as text without a
   * check.
   */
  showUnconfirmedServerError(reason: unknown): void;
};

/**
 * `onSessionId` accepts undefined because the answer of `fetchInfo` may lack a session.
 * `onForbidden` gets the library's own `ErrorValues`, not the form with a `FailureText` that
 * `ConnectionErrorsPort` uses.
 */
export type FetchInfoEffectsPort = {
  onSessionId(sessionId: string | undefined): void;
  onWrongServerDateTime(): void;
  onForbidden(values: ErrorValues): void;
};
