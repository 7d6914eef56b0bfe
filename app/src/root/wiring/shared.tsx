/*
 * Creates the links that the other parts share: references to services that start later, accessors
 * that read through them, signals for call requests, gates that follow the authorization, and the
 * map of stores. The references come first and may still be empty; the accessors resolve them on
 * each call and answer false or undefined until something is there. The gates are then built from
 * those accessors, so a sign-in, a new token or a new connection reaches the gated services
 * without any wiring being redone.
 */
import type { AuthorizationService, AuthorizationState } from '@pelora/auth-service';
import { OfferRequestEmitter } from '@pelora/framework';
import type { ApplicationPage } from '@pelora/sdk';

import type { CallMediaCoordinator } from '../../call-media';
import type { CallRequest, GroupCallRequest, StreamRequest } from '../../calls';
import type { ConnectionState } from '../../connection';
import { PromiseSignalizator } from '../../shared';
import type { Needs } from '../parts';
import { Reference } from '../Reference';
import { startOnce } from '../startOnce';
import { createRenderGuards, type RenderGuards } from '../stores/renderGuards';
import type { StoreMap } from '../stores/storeMap';

/** Runs a service while its condition holds, and restarts it with a new token. */
type Gate = ReturnType<ApplicationPage['bindings']['reactionGuard']>;

/** All observable. Until the authorization service has read its tokens, nobody is signed in. */
interface AuthorizationAccessors {
  /**
   * Taken from the connection settings alone, so it can be true before the authorization service
   * has started.
   */
  isRegisteredUserProfile: () => boolean;
  /**
   * False after a failed start too, so it cannot tell "still reading" from "failed". Use
   * `hasStartedAuthorizationService` to learn that the waiting is over.
   */
  hasReadyAuth: () => boolean;
  /** Also when it could not read its tokens: the user must get to see that. */
  hasStartedAuthorizationService: () => boolean;
  getRegularTokenId: () => string | undefined;
  getAvailableRegularAuth: () => ReturnType<AuthorizationState['getAvailableRegularAuth']> | undefined;
  /**
   * Needs a registered profile besides the authorization itself, unlike `getAvailableRegularAuth`,
   * which can return a value while this is false.
   */
  hasAvailableRegularAuth: () => boolean;
  hasAvailableAnyAuthByOrigin: (origin: string) => boolean;
  hasAvailableReserveAuthByOrigin: (origin: string) => boolean;
  /** Only while the server can be reached for calls. */
  hasRegularAuthForUserServer: () => boolean;
  /**
   * Goes by the configured server address and not by the reached one, so it can be true before the
   * connection has reached its server.
   */
  hasAnyAuthForUserServer: () => boolean;
  hasReserveAuthForSessionServer: () => boolean;
}

/** All observable, and each about either connection. */
interface CallStateAccessors {
  hasCallInProgress: () => boolean;
  hasAnyCallActive: () => boolean;
  hasActiveShare: () => boolean;
  hasAnyAudioCallType: () => boolean;
  hasAnyPurgatoryRoom: () => boolean;
  /**
   * Also true while the media coordinator is still starting a call, when neither connection may
   * know of it yet.
   */
  hasBusyOutgoingCall: () => boolean;
  hasActiveStream: () => boolean;
  /** A waiting room counts too. */
  hasActiveCallOrStream: () => boolean;
  getActiveStreamNumber: () => string | undefined;
}

/** Screens post their wishes here, and the call switch answers them. */
interface RequestWaiters {
  /**
   * The conditional and the full confirmation are separate signals with the same request type, so
   * the compiler does not notice when a screen posts to the wrong one.
   */
  signalizatorCallToServerByNumberWithConditionalConfirm: PromiseSignalizator<CallRequest>;
  signalizatorCallToServerByNumberWithFullConfirm: PromiseSignalizator<CallRequest>;
  /** Of the group call that the server still prepares, and of all that `prepareCall` runs, for whatever the user does next. */
  signalizatorCancelGroupCall: OfferRequestEmitter;
  signalizatorCancelSubscriptionChangeModeratorPermissions: OfferRequestEmitter;
  signalizatorGoToStream: PromiseSignalizator<StreamRequest>;
  signalizatorGroupCall: PromiseSignalizator<GroupCallRequest>;
  signalizatorHangUp: PromiseSignalizator;
}

declare module '../parts' {
  interface Parts extends AuthorizationAccessors, CallStateAccessors, RequestWaiters, RenderGuards {
    authorizationServiceReference: Reference<AuthorizationService>;
    userConnectionReference: Reference<ConnectionState>;
    sessionConnectionReference: Reference<ConnectionState>;
    restartUserAutoConnect: () => void;

    callMediaCoordinatorReference: Reference<CallMediaCoordinator>;
    /** All callers share one start. After a failure the next one tries again. */
    ensureCallMediaCoordinatorStarted: () => Promise<void>;
    /**
     * False both before the coordinator exists and while it exists but has not started.
     */
    hasCallMediaCoordinatorStarted: () => boolean;
    hasCallStartInProgress: () => boolean;

    regularAuthToggle: Gate;
    userServerAuthToggle: Gate;
    sessionServerAuthToggle: Gate;

    storeMap: StoreMap;
  }
}

/**
 * Both connections are held in the same kind of reference, so code below can treat them alike.
 */
type ConnectionReferences = 'userConnectionReference' | 'sessionConnectionReference';

export function createAuthorizationReference(): Needs<'authorizationServiceReference'> {
  return { authorizationServiceReference: new Reference('AuthorizationService') };
}

export function createConnectionReferences(): Needs<ConnectionReferences | 'restartUserAutoConnect'> {
  const userConnectionReference = new Reference<ConnectionState>('ConnectionState');
  return {
    userConnectionReference,
    sessionConnectionReference: new Reference('ConnectionState'),
    // The reference is read at the time of the call, so the current connection is restarted. With
    // no connection yet the call does nothing instead of throwing.
    restartUserAutoConnect: () => userConnectionReference.get()?.executableActions.restartAutoConnect.execute(),
  };
}

/**
 * Every answer about tokens or origins passes through `getReady`, which turns a service that is
 * absent or not initialized into undefined. The callers then fall back to false or undefined, so
 * they need no check of their own.
 */
export function createAuthorizationAccessors({
  authorizationServiceReference,
  connectionSettingsStore,
  userConnectionReference,
  sessionConnectionReference,
}: Needs<'authorizationServiceReference' | 'connectionSettingsStore' | ConnectionReferences>): AuthorizationAccessors {
  // Resolved on each call. Keeping the state in a variable would freeze the accessors on whatever
  // the reference held when they were created.
  const getService = () => authorizationServiceReference.get()?.state;
  const hasReadyAuth = () => getService()?.hasInitialized() ?? false;
  const getReady = () => (hasReadyAuth() ? getService() : undefined);
  const isRegisteredUserProfile = () => connectionSettingsStore.isRegisteredUserProfile;
  const hasAny = (origin: string) => getReady()?.hasAvailableAnyAuthByOrigin(origin) ?? false;
  const hasRegular = (origin: string) => getReady()?.hasAvailableRegularAuthByOrigin(origin) ?? false;
  const hasReserve = (origin: string) => getReady()?.hasAvailableReserveAuthByOrigin(origin) ?? false;
  // Turns a check by origin into one without arguments that first looks up the address. With no
  // address the answer is false and the service is not asked. For example, before the user
  // connection exists `getUser()` is undefined, so the address is too, and
  // `hasAnyAuthForUserServer()` gives false.
  const at = (getServerUrl: () => string | undefined, has: (origin: string) => boolean) => () => {
    const origin = getServerUrl();
    return origin ? has(origin) : false;
  };
  const getUser = () => userConnectionReference.get()?.state;
  const getSession = () => sessionConnectionReference.get()?.state;
  return {
    isRegisteredUserProfile,
    hasReadyAuth,
    // True once the start has ended either way. Initialized gives true; failed gives false for
    // `hasReadyAuth` but true for `hasInitFailed`, so true again; no service at all gives false.
    hasStartedAuthorizationService: () => hasReadyAuth() || (getService()?.hasInitFailed() ?? false),
    getRegularTokenId: () => getReady()?.getAvailableRegularTokenId(),
    getAvailableRegularAuth: () => getReady()?.getAvailableRegularAuth(),
    // The fallback is in brackets because `??` and `&&` may not be mixed without them, and so that
    // the profile is checked only after an authorization was found.
    hasAvailableRegularAuth: () => (getReady()?.hasAvailableRegularAuth() ?? false) && isRegisteredUserProfile(),
    hasAvailableAnyAuthByOrigin: hasAny,
    hasAvailableReserveAuthByOrigin: hasReserve,
    hasRegularAuthForUserServer: at(() => getUser()?.getReachedServerUrl(), hasRegular),
    hasAnyAuthForUserServer: at(() => getUser()?.getSipServerUrl(), hasAny),
    hasReserveAuthForSessionServer: at(() => getSession()?.getSipServerUrl(), hasReserve),
  };
}

/**
 * Each call makes a new set. Posters and answerers must therefore be given the same set, or a
 * request would be posted where nobody listens.
 */
export function createRequestWaiters(): RequestWaiters {
  return {
    signalizatorCallToServerByNumberWithConditionalConfirm: new PromiseSignalizator(),
    signalizatorCallToServerByNumberWithFullConfirm: new PromiseSignalizator(),
    signalizatorCancelGroupCall: new OfferRequestEmitter(),
    signalizatorCancelSubscriptionChangeModeratorPermissions: new OfferRequestEmitter(),
    signalizatorGoToStream: new PromiseSignalizator(),
    signalizatorGroupCall: new PromiseSignalizator(),
    signalizatorHangUp: new PromiseSignalizator(),
  };
}

/**
 * Gives out the reference together with the functions that read it, so callers can start the
 * coordinator or ask about it before it has been put there.
 */
export function createCoordinatorReference(): Needs<
  | 'callMediaCoordinatorReference'
  | 'ensureCallMediaCoordinatorStarted'
  | 'hasCallMediaCoordinatorStarted'
  | 'hasCallStartInProgress'
> {
  const reference = new Reference<CallMediaCoordinator>('CallMediaCoordinator');
  // `require` is passed uncalled: the coordinator is looked up when somebody first asks for a
  // start, not here, where the reference has just been created and is still empty.
  return {
    callMediaCoordinatorReference: reference,
    ensureCallMediaCoordinatorStarted: startOnce(reference.require),
    hasCallMediaCoordinatorStarted: () => reference.get()?.state.hasStarted() ?? false,
    hasCallStartInProgress: () => reference.get()?.state.hasCallStartInProgress() ?? false,
  };
}

export function createCallStateAccessors({
  userConnectionReference: user,
  sessionConnectionReference: session,
  hasCallStartInProgress,
  streamsStore,
}: Needs<ConnectionReferences | 'hasCallStartInProgress' | 'streamsStore'>): CallStateAccessors {
  // Lifts a check on one connection to a check on both. A connection that does not exist is passed
  // over: with no user connection and a session in a call, the first entry gives false, the second
  // true, and so the result is true. With neither it is false.
  const either = (has: (state: ConnectionState['state']) => boolean) => () =>
    [user.get(), session.get()].some((connection) => connection !== undefined && has(connection.state));
  const hasAnyCallActive = either((state) => state.hasCallActive());
  const hasAnyPurgatoryRoom = either((state) => state.hasPurgatoryRoom());
  return {
    hasAnyCallActive,
    hasAnyPurgatoryRoom,
    hasCallInProgress: either((state) => state.hasCallInProgress()),
    hasActiveShare: either((state) => state.hasActiveShare()),
    hasAnyAudioCallType: either((state) => state.hasAudioCallType()),
    // The two connections are asked different questions: the session's also covers connecting,
    // because there the connection and the call are one action. Each missing connection counts as
    // not busy.
    hasBusyOutgoingCall: () =>
      hasCallStartInProgress() ||
      (user.get()?.state.hasBusyOutgoingCall() ?? false) ||
      (session.get()?.state.hasBusyOutgoingConnectAndCall() ?? false),
    hasActiveStream: () => streamsStore.isActiveStream,
    // Someone in a purgatory room or watching a stream is busy too, although `hasAnyCallActive`
    // alone would say no.
    hasActiveCallOrStream: () => hasAnyCallActive() || streamsStore.isActiveStream || hasAnyPurgatoryRoom(),
    getActiveStreamNumber: () => streamsStore.activeStream?.number,
  };
}

export function createAuthorizationGates(
  parts: Needs<'applicationPage' | keyof AuthorizationAccessors>,
): Needs<'regularAuthToggle' | 'userServerAuthToggle' | 'sessionServerAuthToggle'> {
  const { reactionGuard: toggleByPredicate } = parts.applicationPage.bindings;
  // The key is the regular token's id. When it changes while the condition stays true, the gated
  // service is restarted and does not go on with the old token.
  const byToken = { getKey: parts.getRegularTokenId };
  // The session gate has no key, since the key follows the regular token and this gate depends on
  // the reserve authorization. It reacts only when its condition changes.
  return {
    regularAuthToggle: toggleByPredicate(parts.hasAvailableRegularAuth, byToken),
    userServerAuthToggle: toggleByPredicate(parts.hasAnyAuthForUserServer, byToken),
    sessionServerAuthToggle: toggleByPredicate(parts.hasReserveAuthForSessionServer),
  };
}

/**
 * Its type names just the parts that the guards need, so the caller can see what must exist before
 * they are created.
 */
export function createViewGuards(
  parts: Needs<'appState' | 'appSettingsState' | keyof AuthorizationAccessors>,
): RenderGuards {
  return createRenderGuards(parts);
}

/**
 * The fields are listed by hand so that only stores get into the map, whatever else the passed
 * object carries. A store added to `StoreMap` has to be added here too, and the compiler reports
 * it when it is missing.
 */
export function assembleStoreMap(parts: Needs<keyof StoreMap>): Needs<'storeMap'> {
  return {
    storeMap: {
      mediaDevicesStore: parts.mediaDevicesStore,
      mediaSharingManager: parts.mediaSharingManager,
      callMediaCoordinatorStore: parts.callMediaCoordinatorStore,
      intlStore: parts.intlStore,
      navigationStore: parts.navigationStore,
      notificationsStore: parts.notificationsStore,
      sessionConnectionDialedSettingsStore: parts.sessionConnectionDialedSettingsStore,
      sessionConnectionStateStore: parts.sessionConnectionStateStore,
      userConnectionStateStore: parts.userConnectionStateStore,
      streamParticipantsStore: parts.streamParticipantsStore,
      participantsStore: parts.participantsStore,
      callHistoryStore: parts.callHistoryStore,
      userCallStatisticsStore: parts.userCallStatisticsStore,
      sessionCallStatisticsStore: parts.sessionCallStatisticsStore,
      userConferenceStore: parts.userConferenceStore,
      sessionConferenceStore: parts.sessionConferenceStore,
      contactsStore: parts.contactsStore,
      streamsStore: parts.streamsStore,
      addressBookStore: parts.addressBookStore,
      ConferenceParticipantsStore: parts.ConferenceParticipantsStore,
      SessionConferenceParticipantsStore: parts.SessionConferenceParticipantsStore,
      hardwareNotification: parts.hardwareNotification,
    },
  };
}
