/*
 * Mirrors each part of the connector's session as an observable model and gives the raw data
 * readable names. Most models come from `createStatusModel`, which makes a predicate of each
 * status and keeps the context whole. The getters added here only read that context, so they
 * change when `StatusesRoot` applies a new snapshot. The system status has no context, and the
 * call session is a flat set of fields, so both add their own `snapshot`.
 */
import { types } from 'mobx-state-tree';

import {
  AUTO_CONNECTOR_STATUSES,
  CALL_RECONNECT_STATUSES,
  CALL_STATUSES,
  CONNECTION_STATUSES,
  INCOMING_STATUSES,
  PRESENTATION_STATUSES,
  SYSTEM_STATUSES,
  type AutoConnectorStatus,
  type CallReconnectStatus,
  type CallRecord,
  type CallStatus,
  type ConferenceRole,
  type ConnectionConfiguration,
  type ConnectionStatus,
  type IncomingStatus,
  type PresentationStatus,
  type SessionSnapshot,
  type SystemStatus,
  type UseLicense,
} from '@pelora/voxlane';

import { createStateModel, createStatusModel } from './createStatusModel';

type ContextOf<Name extends Exclude<keyof SessionSnapshot, 'callSessionState'>> = SessionSnapshot[Name]['context'];
type ConnectionContext = { connectionConfiguration?: Omit<ConnectionConfiguration, 'password'> };

/**
 * Runs as `fromSnapshot` of the context type, so the password is gone before the context is stored
 * and no getter can return it. A context without a configuration passes through as it is.
 */
function withoutPassword(context: ConnectionContext): ConnectionContext {
  if (!context.connectionConfiguration) return context;
  // Deletes from a copy, since the object handed in is part of the connector's own snapshot and
  // would lose its password too. The wider annotation is needed because the `Omit` type has no
  // `password` to delete.
  const connectionConfiguration: ConnectionConfiguration = { ...context.connectionConfiguration };
  delete connectionConfiguration.password;
  return { ...context, connectionConfiguration };
}

export const ConnectionStatusModel = createStatusModel<ConnectionStatus, ConnectionContext>(
  'ConnectionStatus',
  CONNECTION_STATUSES,
  'connection:idle',
  withoutPassword,
).views((self) => ({
  get connectionConfig() {
    return self.context.connectionConfiguration;
  },
  get user() {
    return this.connectionConfig?.user;
  },
  get authorizationUser() {
    return this.connectionConfig?.authorizationUser;
  },
  get displayName() {
    return this.connectionConfig?.displayName;
  },
  get sipServerUrl() {
    return this.connectionConfig?.sipServerUrl;
  },
  get sipServerIp() {
    return this.connectionConfig?.sipServerIp;
  },
  get iceServers() {
    return this.connectionConfig?.iceServers;
  },
  get remoteAddress() {
    return this.connectionConfig?.remoteAddress;
  },
}));

export const AutoConnectorStatusModel = createStatusModel<AutoConnectorStatus, ContextOf<'autoConnector'>>(
  'AutoConnectorStatus',
  AUTO_CONNECTOR_STATUSES,
  'idle',
);

export const CallReconnectStatusModel = createStatusModel<CallReconnectStatus, ContextOf<'callReconnect'>>(
  'CallReconnectStatus',
  CALL_RECONNECT_STATUSES,
  'idle',
);

export const CallStatusModel = createStatusModel<CallStatus, CallRecord>(
  'CallStatus',
  CALL_STATUSES,
  'call:idle',
).views((self) => ({
  // The generated predicates raise only the first letter of a status name, which gives
  // `isP2pRoom`. These add the spelling with a capital P.
  isP2PRoom: () => self.isP2pRoom(),
  isDirectP2PRoom: () => self.isDirectP2pRoom(),
  isP2PCall: () => self.isP2pRoom() || self.isDirectP2pRoom(),
  get number() {
    return self.context.number;
  },
  get isAnswered() {
    return self.context.answer;
  },
  get extraHeaders() {
    return self.context.extraHeaders;
  },
  get room() {
    return self.context.room;
  },
  get participantName() {
    return self.context.participantName;
  },
  get isDirectP2P() {
    return self.context.isDirectPeerToPeer;
  },
  get token() {
    return self.context.token;
  },
  get conferenceForToken() {
    return self.context.conferenceForToken;
  },
  get startedTimestamp() {
    return self.context.startedTimestamp;
  },
  /** In the waiting room, the room that the user is waiting for. */
  get roomOrTargetRoom() {
    return self.isPurgatory() ? this.number : this.room;
  },
}));

export const IncomingStatusModel = createStatusModel<IncomingStatus, ContextOf<'incoming'>>(
  'IncomingStatus',
  INCOMING_STATUSES,
  'incoming:idle',
).views((self) => ({
  get remoteCallerData() {
    return self.context.remoteCallerData;
  },
  get incomingNumber() {
    return this.remoteCallerData?.incomingNumber;
  },
  // `Front_Desk_2` is shown as `Front Desk 2`; without caller data it is undefined.
  get displayName() {
    return this.remoteCallerData?.displayName?.replaceAll('_', ' ');
  },
}));

export const PresentationStatusModel = createStatusModel<PresentationStatus, ContextOf<'presentation'>>(
  'PresentationStatus',
  PRESENTATION_STATUSES,
  'idle',
);

export const SystemStatusModel = createStateModel<SystemStatus>(
  'SystemStatus',
  SYSTEM_STATUSES,
  'system:disconnected',
).views((self) => ({
  get snapshot() {
    return { state: self.state as SystemStatus };
  },
}));

/**
 * The type checks that each entry is a license, not that the list is complete. A license missing
 * here fails the type check in `syncFromSessionSnapshot`, which refuses the whole snapshot. The
 * same holds for the roles below.
 */
const LICENSES: UseLicense[] = ['AUDIO', 'VIDEO', 'AUDIOPLUSPRESENTATION'];
const ROLE_TYPES: ConferenceRole['type'][] = ['participant', 'spectator', 'spectator_synthetic'];

/**
 * A field that is undefined in the applied snapshot falls back to its default here, so
 * `roleAudioId` is cleared once the role is no longer `spectator`.
 */
export const CallSessionStatusModel = types
  .model('CallSessionStatusModel', {
    license: types.maybe(types.enumeration('CallSessionUseLicense', LICENSES)),
    isDuplexSendingMediaMode: false,
    roleType: types.optional(types.enumeration('CallSessionRoleType', ROLE_TYPES), 'participant'),
    roleAudioId: types.maybe(types.string),
    isSpectatorAny: false,
    isRecvSessionExpected: false,
    isAvailableSendingMedia: true,
  })
  .views((self) => ({
    isAudioPlusVideoType: () => self.license === 'VIDEO',
    isAudioPlusContentType: () => self.license === 'AUDIOPLUSPRESENTATION',
    isAudioOnlyType: () => self.license === 'AUDIO',
    isParticipant: () => self.roleType === 'participant',
    isSpectator: () => self.roleType === 'spectator',
    isSpectatorSynthetic: () => self.roleType === 'spectator_synthetic',
    // Works by exclusion: both spectator kinds pass, and so would a role type added later.
    isSpectatorRoleAny: () => self.roleType !== 'participant',
    // `AUDIO` gives `isAudioOnlyType` true and the other two false. Each computation makes a new
    // object, so a watcher has to compare fields, as `subscribeUseLicense` does with `shallow`.
    get callTypes() {
      return {
        isAudioPlusVideoType: this.isAudioPlusVideoType(),
        isAudioOnlyType: this.isAudioOnlyType(),
        isAudioPlusContentType: this.isAudioPlusContentType(),
      };
    },
    get snapshot() {
      return {
        license: self.license,
        isDuplexSendingMediaMode: self.isDuplexSendingMediaMode,
        roleType: self.roleType,
        roleAudioId: self.roleAudioId,
        isSpectatorAny: self.isSpectatorAny,
        isRecvSessionExpected: self.isRecvSessionExpected,
        isAvailableSendingMedia: self.isAvailableSendingMedia,
      };
    },
  }));
