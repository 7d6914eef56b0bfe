/*
 * Assembles what a connection state needs from two sources: the stores, notificator and options
 * common to the page, given once, and the inputs of a single connection, given at each call.
 * `createConnection` merges the options and builds two ports, one for the server's API and one for
 * the core, where the adapters of this folder come together. Audio channels, call preparation,
 * server trust and the effects of fetching info are optional: without their input the port is
 * undefined.
 */
import type { Notificator } from '@pelora/notifications';
import { hasFailAuthError, hasForbiddenError, hasUnauthorizedError } from '@pelora/vcs-api';
import type { RemoteStreams } from '@pelora/voxlane';

import type { MediaDevices } from '../../media-devices';
import type { UserProfile } from '../../user-profile';
import type { ConnectionState, FacadeSubscriber } from '../contracts';
import { createConnectionState } from '../createConnectionState';
import { toUnabortable } from '../failures';
import type {
  ConnectionStateConfiguration,
  ConnectionStateCoreApi,
  ConnectionStateOptions,
  ConnectionStateServerApi,
  ServerTrustPort,
} from '../ports';
import { createAudioChannelsAdapter, type AudioChannelsInputs } from './createAudioChannelsAdapter';
import { createGroupCallPort, type GroupCallInputs } from './createGroupCallPort';
import { createUserMediaPort } from './createUserMediaPort';
import { LegacyFacadeBridge } from './LegacyFacadeBridge';
import {
  createCallPreparationAdapter,
  createConnectionErrorNotifications,
  createConnectionReactionPorts,
  createEffectNotifications,
  createFetchInfoEffects,
  createMediaNotifications,
  createServerTrustNotifications,
  type CallPreparationInputs,
  type ConnectionReactionInputs,
} from './notificationAdapters';

/** What both connections share. */
type CommonInputs = Pick<ConnectionStateCoreApi, 'Telvon'> & {
  mediaDevicesStore: MediaDevices;
  appSettingsStore: {
    readonly isEnabledRemoteControlCamera: boolean;
    readonly isEnabledRemoteControlMicrophone: boolean;
  };
  remoteMediaStore: { setMediaStreams(streams: RemoteStreams): unknown };
  notificator: Notificator;
  options: ConnectionStateOptions;
};

/**
 * Only requestSipServerIp is required. When left out, checkAuth and fetchInfo get a default that
 * rejects, while createLdapForbiddenError gets none.
 */
type ServerInputs = Pick<ConnectionStateServerApi, 'requestSipServerIp'> &
  Partial<Pick<ConnectionStateServerApi, 'checkAuth' | 'fetchInfo' | 'createLdapForbiddenError'>>;

type ConnectionInputs = Pick<
  ConnectionStateCoreApi,
  'createSipConnector' | 'getCallContext' | 'network' | 'sleepNews' | 'mediaPlatform'
> & {
  configuration: ConnectionStateConfiguration;
  options?: Partial<ConnectionStateOptions>;
  serverApi: ServerInputs;
  connectionReactions: ConnectionReactionInputs;
  groupCall: GroupCallInputs;
  /** The server itself says that the user is in the call's room. What arrives in the call may come from whoever is called. */
  isListedInRoom: () => boolean;
  audioChannels?: AudioChannelsInputs;
  callPreparation?: CallPreparationInputs;
  serverTrust?: Pick<ServerTrustPort, 'confirmServer'>;
  fetchInfo?: { profileStore: UserProfile };
  legacyFacadeSubscribers?: readonly FacadeSubscriber[];
};

export type ConnectionFactory = { createConnection(inputs: ConnectionInputs): ConnectionState };

/** Makes connections whose ports lead to the page's stores. */
export function resolveConnectionFactory(common: CommonInputs): ConnectionFactory {
  return {
    // The connection's own options come last and win key by key, so a key given as undefined also
    // replaces the common value. Ports are built anew for each connection, over the same stores.
    createConnection: (inputs) =>
      createConnectionState({
        configuration: inputs.configuration,
        options: { ...common.options, ...inputs.options },
        dependencies: { serverApi: createServerPort(inputs.serverApi), coreApi: createCorePort(common, inputs) },
      }),
  };
}

/**
 * What is taken out of `given` needs a default; the rest goes through untouched. The three error
 * predicates are written after the spread, so the inputs can't replace them.
 */
function createServerPort({ checkAuth, fetchInfo, ...given }: ServerInputs): ConnectionStateServerApi {
  return {
    ...given,
    checkAuth: checkAuth ?? createMissingServerApiRequest('checkAuth'),
    fetchInfo: fetchInfo ?? createMissingServerApiRequest('fetchInfo'),
    hasAuthenticationError: hasFailAuthError,
    hasUnauthorizedError,
    hasForbiddenError,
  };
}

function createMissingServerApiRequest(name: string) {
  // The rejected promise is made when the request is, not when the port is built, so a connection
  // that never asks causes no unhandled rejection. A missing checkAuth fails with 'ConnectionState
  // serverApi.checkAuth is not provided'.
  return () => toUnabortable<never>(Promise.reject(new Error(`ConnectionState serverApi.${name} is not provided`)));
}

function createCorePort(common: CommonInputs, inputs: ConnectionInputs): ConnectionStateCoreApi {
  const { Telvon, mediaDevicesStore, appSettingsStore, remoteMediaStore, notificator } = common;
  const { createSipConnector, getCallContext, isListedInRoom, network, sleepNews } = inputs;
  const { audioChannels, callPreparation, serverTrust, fetchInfo } = inputs;
  // Copying this object with a spread would read the `audioProcessor` getter at once and fix its
  // value.
  return {
    Telvon,
    createSipConnector,
    getCallContext,
    network,
    sleepNews,
    // At first use, since the mixer may not exist before.
    get audioProcessor() {
      return mediaDevicesStore.state.audioProcessor;
    },
    userMedia: createUserMediaPort(mediaDevicesStore),
    appSettings: {
      // Both conditions are asked at each call, so switching the setting off or leaving the room
      // takes effect without a new port. With the setting off, the room isn't asked.
      hasEnabledRemoteControlCamera: () => appSettingsStore.isEnabledRemoteControlCamera && isListedInRoom(),
      hasEnabledRemoteControlMicrophone: () => appSettingsStore.isEnabledRemoteControlMicrophone && isListedInRoom(),
    },
    mediaNotifications: createMediaNotifications(notificator),
    connectionErrors: createConnectionErrorNotifications(notificator),
    effects: {
      ...createEffectNotifications(notificator, mediaDevicesStore),
      // `void` drops what the store returns, so the caller of the effect has nothing to wait for.
      onRemoteStreamsChanged: (streams) => void remoteMediaStore.setMediaStreams(streams),
    },
    connectionReactions: createConnectionReactionPorts(notificator, mediaDevicesStore, inputs.connectionReactions),
    // In this client the sharing feature mixes in the sound of what is shared.
    mediaPlatform: { ...inputs.mediaPlatform, shareAudio: undefined },
    audioChannels: audioChannels && createAudioChannelsAdapter(notificator, audioChannels),
    callPreparation: callPreparation && createCallPreparationAdapter(notificator, callPreparation),
    serverTrust: serverTrust && createServerTrustNotifications(notificator, serverTrust),
    fetchInfoEffects: fetchInfo && createFetchInfoEffects(notificator, fetchInfo.profileStore),
    groupCallPort: createGroupCallPort(notificator, inputs.groupCall),
    legacyFacadeBridge: new LegacyFacadeBridge(inputs.legacyFacadeSubscribers ?? []),
  };
}
