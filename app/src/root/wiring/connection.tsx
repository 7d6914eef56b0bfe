/*
 * Builds the two connections of the application, one for calls by link or address (session) and
 * one registered for the current profile (user), along with the factory, account name and server
 * APIs they rely on. Both take the same base from commonConnectionOptions and then add their own
 * network source, configuration and reactions. A server API has to exist before its connection
 * does, because it is among the options, so it finds the server later through a reference that the
 * finished connection is registered in. The same reference tells the room check which user to look
 * for. Separate functions add the shutdown of either connection to the shutdown hooks.
 */
import { watchReaction } from '@pelora/framework';
import { inertShellApi } from '@pelora/shell-bridge';
import * as Telvon from '@pelora/telvon';
import { noop } from '@pelora/utils';

import {
  audioChannelEvents,
  createAutoConnectPort,
  createOwnName,
  createSessionConfiguration,
  createUserConfiguration,
  resolveConnectionFactory,
  type ConnectionFactory,
  type ConnectionKind,
  type ConnectionState,
  type OwnName,
} from '../../connection';
import { createServerTrust, resolveHasRefusedLogin } from '../../connection-profiles';
import { createBoundServerApi, runCallAction } from '../../shared';
import type { Needs, Parts } from '../parts';
import { register, type Reference } from '../Reference';

declare module '../parts' {
  // Merged into the shared Parts interface, so these names can be asked for through Needs by other
  // wiring. Extending OwnName turns its members into parts as well.
  interface Parts extends OwnName {
    connectionFactory: ConnectionFactory;
    /** Each at the server that its connection is connected to. */
    sessionServerApi: Parts['settingsServerApi'];
    userServerApi: Parts['settingsServerApi'];
    /** The connection without registration, for calls by link or address. */
    sessionConnectionStateStore: ConnectionState;
    /** The registered connection of the current profile. */
    userConnectionStateStore: ConnectionState;
  }
}

/**
 * What both connections need, mostly for commonConnectionOptions. Parts that a single connection
 * uses are added in the signature of its own function.
 */
type ConnectionNeeds =
  | 'constructOwned'
  | 'effect'
  | 'configuration'
  | 'shellApi'
  | 'appState'
  | 'serverApiInstance'
  | 'connectionSettingsStore'
  | 'hasReadyAuth'
  | 'signalizatorCancelSubscriptionChangeModeratorPermissions'
  | 'mediaDevicesStore'
  | 'profileStore'
  | 'connectionFactory'
  | 'getOwnName'
  | 'createMediaPlatform'
  | 'createApplicationReactions'
  | 'subscribeContentedStream'
  | 'collectStatistics';

/**
 * The profile is handed over as its state, the settings and the address book as whole stores. With
 * a real shell the placeholder is false, because the && stops at isMocked; with the mocked one it
 * is whatever ANONYMOUS_DISPLAY_NAME holds.
 */
export const createAccountName = (
  parts: Needs<
    'effect' | 'connectionSettingsStore' | 'profileStore' | 'addressBookStore' | 'configuration' | 'shellApi'
  >,
): OwnName =>
  createOwnName({
    settings: parts.connectionSettingsStore,
    profile: parts.profileStore.state,
    addressBook: parts.addressBookStore,
    // With the shell, nobody gets past the first run without a name.
    placeholder: parts.shellApi.isMocked && parts.configuration.ANONYMOUS_DISPLAY_NAME,
    effect: parts.effect,
  });

/**
 * Shared by both connections: the session passes it on as it is, the user connection spreads it
 * and adds more. A change here alters both.
 */
const CALL_NOTICES = {
  shouldNotifyCallTermination: true,
  shouldNotifyUnstableConnection: true,
  shouldProcessRoleChange: true,
};

export function createConnectionFactory({
  mediaDevicesStore,
  appSettingsState,
  remoteMediaStore,
  notificator,
  configuration,
}: Needs<
  'mediaDevicesStore' | 'appSettingsState' | 'remoteMediaStore' | 'notificator' | 'configuration'
>): Needs<'connectionFactory'> {
  // Only NAME and VERSION have a fallback, an empty string when they are null or undefined. The
  // debug flag and the telephony interval go through as configured, even when undefined.
  return {
    connectionFactory: resolveConnectionFactory({
      Telvon,
      mediaDevicesStore,
      appSettingsStore: appSettingsState,
      remoteMediaStore,
      notificator,
      options: {
        appName: configuration.NAME ?? '',
        appVersion: configuration.VERSION ?? '',
        debug: configuration.DEBUG,
        checkTelephonyRequestInterval: configuration.INTERVAL_CHECK_TELEPHONY_REQUEST,
      },
    }),
  };
}

/**
 * Unlike the user connection, this one gets no autoConnect and no account reactions, and it
 * disconnects after its call. Its settings combine the stored connection settings with the ones
 * that were dialed, and it carries its own server trust built from the certificate store.
 */
export function createSessionConnection(
  parts: Needs<
    | ConnectionNeeds
    | 'sessionConnectionReference'
    | 'sessionConferenceStore'
    | 'sessionConnectionDialedSettingsStore'
    | 'certificateTrustStore'
    | 'SessionConferenceParticipantsStore'
  >,
): Needs<'sessionServerApi' | 'sessionConnectionStateStore'> {
  const reference = parts.sessionConnectionReference;
  // Made before the connection, which takes it as an option. That works because the URL is looked
  // up through the reference at the time of use.
  const sessionServerApi = bindServerApi(parts, reference);
  // A function, so that the connection is built under constructOwned and not ahead of it.
  const create = () =>
    parts.connectionFactory.createConnection({
      ...commonConnectionOptions(parts, 'session', sessionServerApi, parts.sessionConferenceStore),
      // News of the network would end the connection, and with it a call that nobody places again.
      network: inertShellApi,
      isListedInRoom: createIsListed(reference, [parts.SessionConferenceParticipantsStore]),
      options: { shouldDisconnectAfterCall: true },
      configuration: createSessionConfiguration(
        parts.connectionSettingsStore,
        parts.sessionConnectionDialedSettingsStore,
        parts.getOwnName,
      ),
      serverTrust: createServerTrust(parts.certificateTrustStore, parts.connectionSettingsStore),
      connectionReactions: CALL_NOTICES,
    });
  return { sessionServerApi, sessionConnectionStateStore: parts.constructOwned(() => register(reference, create())) };
}

/**
 * Adds to the common options what a lasting registration needs: real network news from the shell,
 * automatic connecting, handling of a refused or deleted account, and two more facade subscribers.
 */
export function createUserConnection(
  parts: Needs<
    | ConnectionNeeds
    | 'userConnectionReference'
    | 'userConferenceStore'
    | 'profileCoreApi'
    | 'followMoveToStream'
    | 'navigation'
    | 'hasCallMediaCoordinatorStarted'
    | 'hasAvailableRegularAuth'
    | 'isOwnNameAwaited'
    | 'participantsStore'
    | 'ConferenceParticipantsStore'
  >,
): Needs<'userServerApi' | 'userConnectionStateStore'> {
  const { userConnectionReference: reference, connectionSettingsStore, profileStore } = parts;
  const userServerApi = bindServerApi(parts, reference);
  // Kept in a constant because it is used twice below: spread as a whole, and once more for its
  // subscribers.
  const common = commonConnectionOptions(parts, 'user', userServerApi, parts.userConferenceStore);
  // Evaluated anew at each call, since the three answers change while the application runs. With
  // the coordinator started and authorization available, but the own name still awaited, the
  // result is false.
  const mayRegister = () =>
    parts.hasCallMediaCoordinatorStarted() && parts.hasAvailableRegularAuth() && !parts.isOwnNameAwaited();
  // The legacyFacadeSubscribers key below replaces the one from the common options, so the common
  // list is spread into it again. The result is five subscribers, the three common ones first;
  // without that inner spread only the last two would remain.
  const create = () =>
    parts.connectionFactory.createConnection({
      ...common,
      network: parts.shellApi,
      isListedInRoom: createIsListed(reference, [parts.participantsStore, parts.ConferenceParticipantsStore]),
      configuration: createUserConfiguration(connectionSettingsStore, profileStore.state, parts.getOwnName),
      connectionReactions: {
        ...CALL_NOTICES,
        shouldHideErrorsWhenConnected: true,
        autoConnect: createAutoConnectPort(connectionSettingsStore, profileStore, mayRegister, parts.getOwnName),
        account: {
          connectionSettingsStore,
          hasRefusedLogin: resolveHasRefusedLogin({ serverApi: parts.serverApiInstance, connectionSettingsStore }),
          // The arrow keeps whatever the caller passes away from the navigation.
          onAccountDeletedFromServer: () => parts.navigation.toSettingsConnectionProfiles(),
        },
      },
      legacyFacadeSubscribers: [
        ...common.legacyFacadeSubscribers,
        (facade) => parts.profileCoreApi.attachConnection(facade),
        parts.followMoveToStream,
      ],
    });
  return { userServerApi, userConnectionStateStore: parts.constructOwned(() => register(reference, create())) };
}

export function shutDownSessionConnection(parts: Needs<'addShutdownHook' | 'sessionConnectionStateStore'>): void {
  // The action is looked up when the hook runs and is handed to runCallAction uncalled.
  // Registering the hook does not end anything by itself.
  parts.addShutdownHook(() => runCallAction(parts.sessionConnectionStateStore.executableActions.shutdown));
}

export function shutDownUserConnection(parts: Needs<'addShutdownHook' | 'userConnectionStateStore'>): void {
  parts.addShutdownHook(() => runCallAction(parts.userConnectionStateStore.executableActions.shutdown));
}

/** By the lists that follow the connection's room. */
const createIsListed =
  (reference: Reference<ConnectionState>, lists: readonly Parts['participantsStore'][]) => (): boolean => {
    // Read at each check, so a change of user is noticed. With no connection in the reference the
    // user is undefined, and the lists are asked about undefined.
    const user = reference.get()?.state.getAuthorizationUser();
    // One list is enough. If the user is missing from participantsStore but online in
    // ConferenceParticipantsStore, the answer is true; with an empty array of lists it would be
    // false.
    return lists.some((list) => list.hasOnline(user));
  };

/**
 * Both connections share serverApiInstance and differ only in the reference that supplies the URL,
 * so requests of one do not go to the server of the other.
 */
function bindServerApi(parts: Needs<'serverApiInstance' | 'effect'>, reference: Reference<ConnectionState>) {
  return createBoundServerApi({
    serverApi: parts.serverApiInstance,
    // Gives undefined as long as the reference holds no connection.
    getServerUrl: () => reference.get()?.state.getSipServerUrl(),
    ownEffect: parts.effect,
  });
}

/**
 * The kind goes to the media platform, the application reactions, the statistics and the hiding of
 * channel settings, which lets them tell the two connections apart. The serverApi argument must be
 * the one bound to the same connection.
 */
function commonConnectionOptions(
  parts: Needs<ConnectionNeeds>,
  kind: ConnectionKind,
  serverApi: Parts['settingsServerApi'],
  conferenceStore: Parts['userConferenceStore'],
) {
  const { appState, profileStore, shellApi, signalizatorCancelSubscriptionChangeModeratorPermissions } = parts;
  // Hides the channel settings and returns the function that brings them back. The returned arrow
  // reads the variable when it is called, so it finds the function that onSuccess stored even if
  // that came later; returning the variable itself could hand out the noop. If hiding never
  // succeeds, restoring does nothing.
  const temporaryHideChannelSettings = () => {
    let restore: () => void = noop;
    profileStore.executableActions.temporaryHideChannelSettings.execute(kind, { onSuccess: (end) => (restore = end) });
    return () => restore();
  };
  return {
    mediaPlatform: parts.createMediaPlatform(kind),
    // A browser tells nothing of sleep.
    sleepNews: shellApi.isMocked
      ? undefined
      : (listener: () => void) => watchReaction(() => appState.isSuspended, listener),
    serverApi: {
      // Takes the server from its argument and not from the reference, so it does not depend on a
      // connection being registered.
      requestSipServerIp: (serverUrl: string) => parts.serverApiInstance.requestServerIpWithTimeLog({ serverUrl }),
    },
    groupCall: { serverApi, signalizatorCancelSubscriptionChangeModeratorPermissions },
    // A function, so that a call gets the values of its own moment. The screen share flag is true
    // only when the video source is exactly 'screenDemonstration'.
    getCallContext: () => ({
      sessionId: profileStore.state.data.sessionId,
      isPresentationCall: parts.connectionSettingsStore.isPresentationMainStreamCall,
      isScreenShareVideoSource: parts.mediaDevicesStore.state.systemDevices.getVideoSource() === 'screenDemonstration',
    }),
    audioChannels: {
      ...audioChannelEvents,
      profileStore,
      serverApi,
      hasReadyAuth: parts.hasReadyAuth,
      temporaryHideChannelSettings,
      waitDebounceSyncChannels: parts.configuration.WAIT_DEBOUNCE_SYNC_CHANNELS,
    },
    legacyFacadeSubscribers: [
      parts.createApplicationReactions({ kind, serverApi, conferenceStore }),
      parts.subscribeContentedStream,
      parts.collectStatistics(kind),
    ],
  };
}
