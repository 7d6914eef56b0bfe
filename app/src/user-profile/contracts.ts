import type { ExecutableAction, StorePublicApi } from '@pelora/framework';

import type { CopyConnectionLinkParameters, LoadError, SendInvitationParameters } from '../invitations';

/** A language of the conference. The floor carries the speakers' own voices. */
export type InterpretationChannel = {
  readonly id: string;
  readonly title: string;
  readonly tag: string;
  readonly floor: boolean;
};
export type AnnouncedChannel = Omit<InterpretationChannel, 'floor'> & { floor?: boolean };
export type ChosenChannel = { id: string; isQuieter?: boolean };

/** A channel that the user listens to or speaks into. It stays the same object for as long as it is chosen. */
export type ChannelChoice = {
  readonly id: string;
  readonly isQuieter: boolean;
  readonly channel: InterpretationChannel | undefined;
  readonly isAvailable: boolean;
};

interface ChannelsSettings {
  readonly isNotAvailable: boolean;
  readonly isRequested: boolean;
  readonly isAvailable: boolean;
  readonly isVisibleChannelsSettings: boolean;
  readonly isEmptyChannels: boolean;
  readonly isEmptyOutputChannels: boolean;
  readonly channels: readonly InterpretationChannel[];
  readonly privateChannels: readonly InterpretationChannel[];
  readonly floorChannel: InterpretationChannel | undefined;
  /** Only those whose channel is announced, the floor first; so are the outputs. */
  readonly inputChannels: readonly ChannelChoice[];
  readonly outputChannels: readonly ChannelChoice[];
  readonly activeInputChannel: ChannelChoice | undefined;
  readonly primaryTranslationDirection: InterpretationChannel | undefined;
  readonly secondaryTranslationDirection: InterpretationChannel | undefined;
  hasActiveInputChannel: (channelId: string) => boolean;
  hasActiveOutputChannel: (channelId: string) => boolean;
}

interface UserProfileData {
  /** The user connection registers with an account. */
  readonly isAuthorized: boolean;
  readonly isInterpreter: boolean;
  readonly isAllowGroupCall: boolean;
  readonly isUsingPrivateChannel: boolean;
  readonly sessionId: string | undefined;
  /** The user's own number; `authUserNumber` is the same. */
  readonly identityNumber: string | undefined;
  readonly authUserNumber: string | undefined;
  /** For SIP. It is never stored or logged. */
  readonly registrationPassword: string | undefined;
  /** Only an interpreter has one. */
  readonly privateAudioChannel: InterpretationChannel | undefined;
  readonly channelsSettings: ChannelsSettings;
  readonly permissions: {
    readonly moderatePermission: { readonly conferenceNumbers: readonly string[] };
    canModerateIn: (conference: string | undefined) => boolean;
  };
  hasAllowGroupCall: () => boolean;
  hasInterpreter: () => boolean;
}

export interface UserProfileState {
  readonly data: UserProfileData;
  readonly isSynced: boolean;
  readonly isNotSynced: boolean;
  readonly isSyncInProgress: boolean;
  hasModerator: (room?: string) => boolean;
}

/** Executed, it succeeds with the end of the subscription; `subscribe` gives that at once. */
type SubscriptionAction<Parameters> = ExecutableAction<Parameters, () => void> & {
  subscribe(parameters: Parameters): () => void;
};

export type UserProfileActions = {
  addConferenceModeratePermissions: ExecutableAction<string | number>;
  setSessionId: ExecutableAction<string | undefined>;
  invalidate: ExecutableAction;
  refresh: ExecutableAction;
  subscribeModeratorPermissions: SubscriptionAction<{ onChange: () => void }>;
  subscribeRoomModeration: SubscriptionAction<{ getCurrentRoom: () => string | undefined; onChange: () => void }>;
  copyConnectionLink: ExecutableAction<CopyConnectionLinkParameters>;
  /** Opens a prepared e-mail in the user's mail program. */
  sendInvitation: ExecutableAction<SendInvitationParameters>;
  /** Copies the text once it is known. */
  copyText: ExecutableAction<Promise<string>>;

  setChannelsAvailable: ExecutableAction;
  setChannelsRequested: ExecutableAction;
  setChannelsNotAvailable: ExecutableAction;
  updateChannels: ExecutableAction<readonly AnnouncedChannel[]>;
  updatePrivateChannels: ExecutableAction<readonly AnnouncedChannel[]>;
  setInputChannels: ExecutableAction<readonly ChosenChannel[]>;
  setOutputChannels: ExecutableAction<readonly ChosenChannel[]>;
  setAudioChannels: ExecutableAction<{
    inputChannelsConfigurable: readonly ChosenChannel[];
    outputChannelsConfigurable: readonly ChosenChannel[];
    isUsingPrivateChannel: boolean;
  }>;
  resetOutputChannels: ExecutableAction;
  setQuieterActiveChannel: ExecutableAction<boolean>;
  setChannelsSettingsVisible: ExecutableAction<boolean>;
  setPrimaryTranslationDirection: ExecutableAction<string | undefined>;
  setSecondaryTranslationDirection: ExecutableAction<string | undefined>;
  setPrivateAudioChannel: ExecutableAction<string | undefined>;
  setIsUsingPrivateChannel: ExecutableAction<boolean>;
  /** Takes a key that names the caller, and succeeds with the function that shows the settings again. */
  temporaryHideChannelSettings: ExecutableAction<unknown, () => void>;
};

/** What the server says of the signed-in user, and the interpretation channels of the call. */
export type UserProfile = StorePublicApi<UserProfileState, UserProfileActions>;

export type ModeratorsListEvent =
  'api:participant:added-to-list-moderators' | 'api:participant:removed-from-list-moderators';

/** The user connection, as far as the profile listens to it. `on` returns the end of the subscription. */
export interface ProfileConnection {
  on(name: 'api:account:changed', handler: () => void): () => void;
  on(name: ModeratorsListEvent, handler: (event: { conference: string }) => void): () => void;
}

export type ModerationNotifications = {
  added(): void;
  removed(): void;
  /** A request silences the notices until the conference changes. */
  cancelSignal: { onOfferRequest(handler: () => void): () => void };
  fireImmediately: boolean;
};

type ChannelSettingsNavigation = {
  getRouteById(id: string): { readonly active: boolean } | undefined;
  activateRoute(id: string): void;
  routes: { HOME_ROUTE: { id: string }; CHANNEL_SETTINGS_ROUTE: { id: string } };
};

/** What the profile needs of the rest of the page. */
export type ProfilePorts = Partial<{
  hasAvailableAuth: () => boolean;
  /** Another one means another account. */
  getAuthorizationKey: () => string | undefined;
  retryInterval: number;
  getRoom: () => string | undefined;
  getStreamNumber: () => string | undefined;
  getIsRegistered: () => boolean;
  hideGroupCallErrors: () => void;
  moderationNotifications: ModerationNotifications;
  navigation: ChannelSettingsNavigation;
  openExternalUrl: (url: string) => void;
  /** The server didn't tell what a link needs. */
  loadError: LoadError;
}>;
