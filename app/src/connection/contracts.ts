import type { AbortableRequest } from '@pelora/async';
import type { ExecutableAction, StorePublicApi } from '@pelora/framework';
import type { ConnectorEvents, EffectiveQuality, RecvQuality, SipConnectorFacade } from '@pelora/voxlane';

import type { toConnectionStatePublicApi } from './model/toConnectionStatePublicApi';

/** "user" is the current profile's connection, kept up by itself; "session" lasts for one unregistered call. */
export type ConnectionKind = 'user' | 'session';

export type ConnectRequestParameters = {
  displayName: string;
  sipServerUrl: string;
  isRegisteredUser?: boolean;
  user?: string;
  password?: string;
  conference?: string;
  pin?: string;
};

export type ConnectResult = Awaited<ReturnType<SipConnectorFacade['connectToServer']>>;

export type CallRequestParameters = {
  conference: string;
  /** A call that was up has ended. A call that is placed again after a break ends once more. */
  onEndedCall?: () => void;
  onFailProgressCall?: () => void;
};

/** Nothing when the call didn't come about. */
export type CallResult = RTCPeerConnection | undefined;

export type VideoTrackParameters = {
  videoTrack: MediaStreamTrack;
  /** The picture is a screen's: sharpness counts more than motion. */
  isDetail?: boolean;
  contentHint?: string;
  forceRenegotiation?: boolean;
  /** Does nothing when the call sends this very track already. */
  unlessCarried?: boolean;
};

export type PinForm = {
  isRequiredPin: boolean;
  pin?: string;
  setIsRequiredPin: (isRequired: boolean) => void;
  setIsInvalidPin: (isInvalid: boolean) => void;
};

/** Two lists of channel ids, each separated by commas. */
export type SelectedChannels = { inputChannels: string; outputChannels: string };

export type CallTypes = { isAudioPlusVideoType: boolean; isAudioOnlyType: boolean; isAudioPlusContentType: boolean };
export type RecvQualityState = { quality: RecvQuality; effectiveQuality: EffectiveQuality };
export type StartPresentationParameters = Parameters<SipConnectorFacade['startPresentation']>[0];
export type UpdatePresentationParameters = Parameters<SipConnectorFacade['updatePresentation']>[0];

interface SubscriptionCommand<Listener> extends ExecutableAction<Listener, () => void> {
  /** Returns the end of the subscription. On a destroyed connection it subscribes nothing. */
  subscribe(listener: Listener): () => void;
}

export interface DialToneCommand extends ExecutableAction<string | number> {
  request(tones: string | number): AbortableRequest<void>;
}

/** Every command is single-flight: executed again, it tells the caller before `onCanceled`. */
export type ConnectionCommands = {
  connectToServer: ExecutableAction<ConnectRequestParameters | void, ConnectResult>;
  callToServer: ExecutableAction<CallRequestParameters, CallResult>;
  /** Refused on the session connection while another start runs. */
  connectAndCallToServer: ExecutableAction<CallRequestParameters, CallResult>;
  answer: ExecutableAction<void, CallResult>;
  /** The session connection disconnects too. */
  hangUp: ExecutableAction;
  disconnectFromServer: ExecutableAction;
  fetchInfoAndConnectToServer: ExecutableAction<PinForm, boolean>;
  cancelMeeting: ExecutableAction<{ conference: string }>;
  stopGroupCallConference: ExecutableAction<{ conference: string; serverUrl?: string }>;
  stopGroupCallConferenceWhenOfflineModerators: ExecutableAction<{ conference: string; user: string }>;
  startAutoConnect: ExecutableAction;
  stopAutoConnect: ExecutableAction;
  restartAutoConnect: ExecutableAction;
  sendMediaState: ExecutableAction;
  sendVideoTrack: ExecutableAction<VideoTrackParameters>;
  shutdown: ExecutableAction;
  /** Like the next two, it takes effect in a later microtask. */
  setNumberToCallLater: ExecutableAction<string | void>;
  setGroupCallNumbers: ExecutableAction<readonly string[]>;
  resetGroupCallNumbers: ExecutableAction;
  waitForSelectedChannels: ExecutableAction<void, SelectedChannels>;
  sendSelectedChannels: ExecutableAction<SelectedChannels>;
  /** The server has refused this token: another one of the room takes its place, if there is any. */
  refuseConferenceToken: ExecutableAction<string>;
  /** Gives true when anything changed. */
  setRecvQuality: ExecutableAction<RecvQuality, boolean>;
  declineIncomingCall: ExecutableAction;
  sendDialTone: DialToneCommand;
  requestCameraPermission: ExecutableAction;
  startPresentation: ExecutableAction<StartPresentationParameters, MediaStreamTrack | undefined>;
  updatePresentation: ExecutableAction<UpdatePresentationParameters, MediaStreamTrack>;
  stopPresentation: ExecutableAction<void, MediaStreamTrack | undefined>;
  getRecvQuality: ExecutableAction<void, ReturnType<SipConnectorFacade['sipConnector']['getRecvQuality']> | undefined>;
  subscribeSelectedChannelsChanged: SubscriptionCommand<(channels: SelectedChannels) => void>;
  subscribeChangeConferenceRoleToParticipant: SubscriptionCommand<() => void>;
  subscribeChangeConferenceRoleToSpectator: SubscriptionCommand<() => void>;
  subscribeChangeConferenceRoom: SubscriptionCommand<{
    onChangeRoom: (room: string) => void;
    onLeaveConference: () => void;
  }>;
  /** Reports at once, also that there is no room. */
  subscribeChangeRoom: SubscriptionCommand<{ onChangeRoom: (room: string) => void; onLeaveRoom: () => void }>;
  subscribeEnterConference: SubscriptionCommand<{ onEnterConference: () => void; onLeaveConference?: () => void }>;
  subscribeMoveToParticipants: SubscriptionCommand<{ onMove: () => void }>;
  subscribeMoveToSpectators: SubscriptionCommand<{
    onMoveWithAvailableSendingMedia: () => void;
    onMoveWithoutSendingMedia: () => void;
  }>;
  subscribeUseLicense: SubscriptionCommand<{ onChangeLicense: (types: CallTypes) => void; fireImmediately?: boolean }>;
  subscribeRecvQualityAvailability: SubscriptionCommand<(isAvailable: boolean) => void>;
  subscribeRecvQualityChanged: SubscriptionCommand<(state: RecvQualityState) => void>;
  subscribeWordRequestAccepted: SubscriptionCommand<
    (notice: ConnectorEvents['api:participation:accepting-word-request']) => void
  >;
  subscribeWordRequestRejected: SubscriptionCommand<
    (notice: ConnectorEvents['api:participation:cancelling-word-request']) => void
  >;
  /** The listener is called within the connector's event, before the presented track ends. */
  subscribePresentationStoppedByServerCommand: SubscriptionCommand<() => void>;
  subscribeCameraStoppedByServerCommand: SubscriptionCommand<() => void>;
};

export type ConnectionPublicState = ReturnType<typeof toConnectionStatePublicApi>;

/** One SIP connection with its call, as the rest of the page sees it. */
export type ConnectionState = StorePublicApi<ConnectionPublicState, ConnectionCommands>;

/** Is given a connection's facade once, and returns the end of what it began. */
export type FacadeSubscriber = (facade: SipConnectorFacade) => () => void;
