/*
 * Wires everything about calls: the commands that start and end them, the reactions that follow a
 * connection, the routes that a call opens, and the questions about calls that the kernel and the
 * screens ask. Most functions adapt parts to ports with general names and leave the work to the
 * `calls` module. Connections are reached in two ways: through references where a connection may
 * not exist yet, and through the connection stores where it does. Answers are passed on as
 * functions and not as values, so that each is read when it is needed.
 */
import { createDebugLogger } from '@pelora/features';
import { reactOnTrue } from '@pelora/framework';

import { formatCallerName, formatGroupCallTitle } from '../../call-history';
import {
  CallMarks,
  CallRunner,
  callWhenConnected,
  createCallOrchestrator,
  createCallPredicates,
  createGetKindOfCall,
  createMediaPlatform,
  defineToggleSessionCallRoutes,
  defineToggleStreamRoutes,
  defineToggleUserCallRoutes,
  handleDeepLink,
  hangUpAllCalls,
  restartOnNewToken,
  runApplicationReactions,
  subscribeContentedStream,
  type CallEntryPoints,
  type DescribeTemporaryConference,
  type KindOfCall,
} from '../../calls';
import type { ConnectionKind, ConnectionState, FacadeSubscriber, MediaPlatform } from '../../connection';
import { getIncomingCallDisplay } from '../../contacts';
import { dialPinInPurgatory, readDialedValue } from '../../dialing';
import { ID_USER_MEDIA } from '../../in-call';
import { executeAction, runCallAction } from '../../shared';
import type { Needs, Parts } from '../parts';

/** What belongs to one connection, and is made just before it. */
interface ConnectionSurroundings {
  /**
   * Chooses the reference and the gate that `createApplicationReactions` uses for this connection.
   */
  kind: ConnectionKind;
  serverApi: Parts['settingsServerApi'];
  conferenceStore: Parts['userConferenceStore'];
}

/** For the call switch, which has asked the user already. Screens use the entry points. */
interface CallCommands {
  callToServerByNumber: (value: string) => Promise<void>;
  callBackMissedCall: (number: string) => Promise<void>;
  /** For a call by a link or a notice. Rejects when it is given up, or when there is no connection for too long. */
  callWhenConnected: (number: string, call: () => Promise<void>) => Promise<void>;
  /** The PIN that was dialled for the connection's call. */
  getDialedPin: (call: ConnectionState['state']) => string | undefined;
  giveUpNewCalls: () => void;
  giveUpStarts: () => void;
  /** Resolves only when a new call would be taken. */
  hangUpAllCalls: () => Promise<void>;
  hangUpSessionCall: () => Promise<void>;
}

/** All about the user connection. The questions are observable. */
interface UserShortcuts {
  declineIncomingCall: () => Promise<void>;
  callUserToServer: (conference: string) => Promise<unknown>;
  cancelUserCallToServer: () => void;
  hangUpUser: () => Promise<void>;
  getUserRoom: () => string | undefined;
  getUserServerUrl: () => string | undefined;
  getAuthorizationUser: () => string | undefined;
  getUserConnectionName: () => string | undefined;
  hasUserIdentity: () => boolean;
  hasUserRoomModerator: () => boolean;
  hasUserConferenceActive: () => boolean;
  hasUserCallSendingMedia: () => boolean;
  hasUserActiveOutgoingCall: () => boolean;
  hasUserActiveOrRequestedShare: () => boolean;
}

/** The same for the stream that is being watched. */
interface StreamShortcuts {
  hasStreamModerator: () => boolean;
  /** Only while the user is signed in. */
  getStreamServerUrl: () => string | undefined;
  getStreamAuthorizationUser: () => string | undefined;
  hasStreamIdentity: () => boolean;
}

declare module '../parts' {
  interface Parts extends CallEntryPoints, CallCommands, UserShortcuts, StreamShortcuts {
    subscribeContentedStream: FacadeSubscriber;
    createMediaPlatform: (kind: ConnectionKind) => MediaPlatform;
    createApplicationReactions: (surroundings: ConnectionSurroundings) => FacadeSubscriber;
    /** Like the next one, it is about what has been dialled, and observable. */
    getKindOfCall: () => KindOfCall;
    hasDifferentServer: () => boolean;
    describeTemporaryConference: DescribeTemporaryConference;
  }
}

/**
 * A reference can be wired before its connection exists. `get` is for code that can do without
 * one, `require` for code that can't.
 */
type ConnectionReferences = 'userConnectionReference' | 'sessionConnectionReference';
type RouteNeeds = 'effect' | 'navigationStore' | 'appSettingsState' | 'profileStore';

/**
 * The keys are the connection kinds, so that a kind alone is enough to pick the reference.
 */
const connectionsOf = (parts: Needs<ConnectionReferences>) => ({
  user: parts.userConnectionReference,
  session: parts.sessionConnectionReference,
});

export function createContentedStreamSubscriber({
  remoteMediaStore,
  isRunning,
}: Needs<'remoteMediaStore' | 'isRunning'>): Needs<'subscribeContentedStream'> {
  return { subscribeContentedStream: (facade) => subscribeContentedStream(facade, remoteMediaStore, isRunning) };
}

/**
 * Both parts rest on the same predicates, so the kind of call and the question about another
 * server are judged by the same dialled values and settings.
 */
export function createCallKind(
  parts: Needs<
    | 'sessionConnectionDialedSettingsStore'
    | 'connectionSettingsStore'
    | 'userConnectionReference'
    | 'hasBusyOutgoingCall'
  >,
): Needs<'getKindOfCall' | 'hasDifferentServer'> {
  const predicates = createCallPredicates({
    dialed: parts.sessionConnectionDialedSettingsStore,
    settings: parts.connectionSettingsStore,
    // Without a user connection the state is `undefined` and not an error, so the kind of call can
    // be asked before there is one.
    getUserState: () => parts.userConnectionReference.get()?.state,
    hasBusyOutgoingCall: parts.hasBusyOutgoingCall,
  });
  return {
    getKindOfCall: createGetKindOfCall({ ...predicates, debug: createDebugLogger('CommonConnectionState') }),
    hasDifferentServer: predicates.hasDifferentServer,
  };
}

export function createCallCommands(
  parts: Needs<
    | ConnectionReferences
    | 'effect'
    | 'notificator'
    | 'sessionConnectionDialedSettingsStore'
    | 'connectionSettingsStore'
    | 'callMediaCoordinatorReference'
    | 'mediaDevicesStore'
    | 'getKindOfCall'
    | 'hasCallStartInProgress'
    | 'hasCallInProgress'
    | 'hasBusyOutgoingCall'
    | 'hasAnyCallActive'
    | 'remoteMediaStore'
    | 'signalizatorCancelGroupCall'
  >,
): CallCommands {
  const connections = connectionsOf(parts);
  // Gets references and functions instead of the objects behind them, so it can be built before
  // the connections and the coordinator.
  const runner = new CallRunner({
    ...parts,
    connections,
    marks: new CallMarks(parts),
    dialed: parts.sessionConnectionDialedSettingsStore,
    // Read when asked, since the user may change the server between two calls.
    getSipServerUrl: () => parts.connectionSettingsStore.sipServerUrl,
    getCoordinator: parts.callMediaCoordinatorReference.require,
    hasVideoTrack: () => parts.mediaDevicesStore.state.mainStream.getSource().videoTrack !== undefined,
    callErrors: parts.notificator.call.errors,
    connectionErrors: parts.notificator.connection.errors,
  });
  // Nothing happens at the start: the outer function only returns the inner one, which runs at the
  // end. It cancels the runner and asks for the cancelling of a group call, so that neither goes
  // on after the application.
  parts.effect(() => () => {
    runner.cancel();
    parts.signalizatorCancelGroupCall.offerRequest();
  });
  const accountCallPorts = {
    ...parts,
    readDialedValue,
    getUserState: () => parts.userConnectionReference.get()?.state,
    callErrors: parts.notificator.call.errors,
  };
  // The kind is fixed now, but the connection is looked up at each hang-up. Being `async`, the
  // function turns a throw from `require` into a rejection, which callers handle like any other
  // failed hang-up.
  const hangUpOf = (kind: ConnectionKind) => async () =>
    runCallAction(connections[kind].require().executableActions.hangUp);
  // The runner's methods are handed out without the runner, so they must keep working when they
  // are called apart from it.
  return {
    callToServerByNumber: runner.callToServerByNumber,
    callBackMissedCall: runner.callBackMissedCall,
    // Inside the arrow the name means the imported function, not this property, so it doesn't call
    // itself.
    callWhenConnected: (number, call) => callWhenConnected(number, call, accountCallPorts),
    getDialedPin: runner.getDialedPin,
    giveUpNewCalls: runner.giveUpNewCalls,
    giveUpStarts: runner.giveUpStarts,
    hangUpSessionCall: hangUpOf('session'),
    // Again the imported function. It gets both hang-ups, the session's before the user's,
    // together with the predicates among the parts.
    hangUpAllCalls: () => hangUpAllCalls({ ...parts, hangUps: [hangUpOf('session'), hangUpOf('user')] }),
  };
}

export function createCallEntryPoints(
  parts: Needs<
    | 'signalizatorCallToServerByNumberWithConditionalConfirm'
    | 'signalizatorCallToServerByNumberWithFullConfirm'
    | 'signalizatorGroupCall'
    | 'signalizatorGoToStream'
    | 'signalizatorHangUp'
    | 'notificator'
    | 'navigation'
    | 'profileStore'
    | 'contactsStore'
    | 'streamsStore'
    | 'userConnectionReference'
  >,
): CallEntryPoints & Needs<'describeTemporaryConference'> {
  // Participants are turned into the names of contacts, or stay numbers, before the title is made.
  const describeTemporaryConference: DescribeTemporaryConference = ({ participants, creator }) =>
    formatGroupCallTitle({ creator, participants: parts.contactsStore.getContactsNamesOrNumbers(participants) });
  // The entry points get ports that hide the stores behind them, so the orchestrator needs to know
  // neither the profile nor the streams.
  const entryPoints = createCallOrchestrator({
    ...parts,
    describeTemporaryConference,
    hasAllowGroupCall: () => parts.profileStore.state.data.hasAllowGroupCall(),
    toGroupCall: parts.navigation.toGroupCall,
    // The notice is not awaited, and `void` says so: the entry point goes on without waiting for
    // the user to close it.
    showGroupCallIsNotAvailable: () => void parts.notificator.groupCall.errors.groupCallIsNotAvailable.show(),
    deactivateStream: () => parts.streamsStore.deactivateStream(),
    // Needs an existing user connection. If that has no user, the result is `undefined` and not an
    // object with an empty field, so a caller can test it as a whole.
    getCreator: () => {
      const { state } = parts.userConnectionReference.require();
      const user = state.getUser();
      return user ? { user, displayName: state.getDisplayName() } : undefined;
    },
  });
  return { ...entryPoints, describeTemporaryConference };
}

export function createMediaPlatforms(
  parts: Needs<
    | 'shellApi'
    | 'notificator'
    | 'appState'
    | 'appSettingsState'
    | 'profileStore'
    | 'mediaDevicesStore'
    | 'connectionSettingsStore'
    | 'contactsStore'
    | 'addressBookStore'
    | 'userConnectionReference'
    | 'hasCallInProgress'
    | 'callWhenConnected'
    | 'callBackMissedCall'
    | 'callToServerByNumberWithConditionalConfirm'
  >,
): Needs<'createMediaPlatform'> {
  // Built once and shared by the platforms of both kinds. The questions about an incoming call go
  // to the user connection in either case.
  const ports = {
    ...parts,
    // No connection counts as no incoming call.
    hasIncomingAvailable: () => parts.userConnectionReference.get()?.state.hasIncomingAvailable() ?? false,
    getServerUrl: () => parts.userConnectionReference.require().state.getSipServerUrl(),
    // Unlike the question above, this needs a connection: it makes sense only while there is an
    // incoming call to describe.
    getCallerData: () =>
      getIncomingCallDisplay({
        ...parts,
        getName: formatCallerName,
        connectionStateStore: parts.userConnectionReference.require(),
      }),
  };
  return { createMediaPlatform: (kind) => createMediaPlatform(kind, ports) };
}

export function createApplicationReactions(
  parts: Needs<
    | ConnectionReferences
    | 'applicationPage'
    | 'connectionSettingsStore'
    | 'getDialedPin'
    | 'hasCallMediaCoordinatorStarted'
    | 'hasAvailableRegularAuth'
    | 'hasAnyAuthForUserServer'
    | 'hasReserveAuthForSessionServer'
    | 'getRegularTokenId'
    | 'createConferenceSynchronizers'
    | 'bindWatermark'
  >,
): Needs<'createApplicationReactions'> {
  const { getRegularTokenId } = parts;
  const { reactionGuard: toggleByPredicate } = parts.applicationPage.bindings;
  // Made once, outside the function that is returned, so all reactions of one kind share a gate.
  // The user's gate also has a key, the id of the regular token, so it can tell one token from the
  // next while the predicate stays true.
  const gates = {
    user: toggleByPredicate(parts.hasAnyAuthForUserServer, { getKey: getRegularTokenId }),
    session: toggleByPredicate(parts.hasReserveAuthForSessionServer),
  };
  // Two conditions: a regular sign-in and settings that are ready. A new token alone is not enough
  // to register.
  const mayRegister = () => parts.hasAvailableRegularAuth() && parts.connectionSettingsStore.isReadyForRegistration;
  // Takes state and actions from one connection, so that the PIN is looked up for, and the tones
  // are sent to, the very call that waits.
  const dialPin = ({ state, executableActions }: ConnectionState) =>
    dialPinInPurgatory({
      hasPurgatoryRoom: state.hasPurgatoryRoom,
      getPin: () => parts.getDialedPin(state),
      requestTone: (character) => executableActions.sendDialTone.request(character),
    });
  return {
    // Works in two steps: the first call takes what was made just before the connection, and the
    // function that it returns is the subscriber, which looks for the connection itself.
    createApplicationReactions: (surroundings) => () => {
      const { kind } = surroundings;
      // Gives nothing until the coordinator has started, even if the reference already has a
      // connection, so the reactions don't begin on a connection without a coordinator.
      const getConnection = () =>
        parts.hasCallMediaCoordinatorStarted() ? connectionsOf(parts)[kind].get() : undefined;
      // Whatever is passed to `own` is a function that ends one reaction, so everything started
      // for this connection can be ended together. A reaction that is added here has to be passed
      // to it as well.
      return runApplicationReactions(getConnection, (connection, own) => {
        const call = { ...surroundings, connection };
        // Each synchronizer runs behind the gate of its kind. It is the gate's `dispose` that is
        // owned, not something of the synchronizer.
        for (const synchronizer of parts.createConferenceSynchronizers(call)) own(gates[kind](synchronizer).dispose);
        own(dialPin(connection));
        own(parts.bindWatermark(call));
        // Only the user connection follows the regular token. The session has a gate of its own,
        // which depends on other credentials.
        if (kind === 'user') own(restartOnNewToken(connection, { getRegularTokenId, mayRegister }));
      });
    },
  };
}

/**
 * The state's functions are passed on as they are, so they must not depend on being called on
 * `state`.
 */
export function createUserShortcuts({
  userConnectionStateStore: { state, executableActions },
  profileStore,
}: Needs<'userConnectionStateStore' | 'profileStore'>): UserShortcuts {
  return {
    // The action takes no input, but `executeAction` wants the argument, hence the explicit
    // `undefined`.
    declineIncomingCall: () => executeAction(executableActions.declineIncomingCall, undefined),
    callUserToServer: (conference) => executeAction(executableActions.callToServer, { conference }),
    // Cancels the same action that `callUserToServer` runs, so it concerns a call that is still
    // being made. `hangUpUser` is the one for a call that stands.
    cancelUserCallToServer: () => executableActions.callToServer.cancel(),
    hangUpUser: () => executeAction(executableActions.hangUp, undefined),
    getUserRoom: state.getRoom,
    getUserServerUrl: state.getSipServerUrl,
    getAuthorizationUser: state.getAuthorizationUser,
    getUserConnectionName: state.getName,
    // All three must be there and not empty. With a user and a server but no room yet, the answer
    // is false.
    hasUserIdentity: () => Boolean(state.getAuthorizationUser() && state.getRoom() && state.getSipServerUrl()),
    hasUserRoomModerator: () => profileStore.state.hasModerator(state.getRoom()),
    hasUserConferenceActive: state.hasCallActive,
    // The order counts: the snapshot is read only when a call is active.
    hasUserCallSendingMedia: () => state.hasCallActive() && state.getCallSessionSnapshot().isAvailableSendingMedia,
    // One of the three is enough, so the answer stays true while a call passes from dialling
    // through purgatory to being active.
    hasUserActiveOutgoingCall: () => state.hasBusyOutgoingCall() || state.hasPurgatoryActive() || state.hasCallActive(),
    // A share that has only been requested counts already, not just one that runs.
    hasUserActiveOrRequestedShare: () => state.hasActiveShare() || state.hasRequestedShare(),
  };
}

export function createStreamShortcuts(
  parts: Needs<
    'connectionSettingsStore' | 'profileStore' | 'getActiveStreamNumber' | 'getAuthorizationUser' | 'getRegularTokenId'
  >,
): StreamShortcuts {
  const { getActiveStreamNumber, getAuthorizationUser } = parts;
  // The id of the regular token stands for being signed in. Without it the address is `undefined`,
  // even if the settings have one.
  const getStreamServerUrl = () => (parts.getRegularTokenId() ? parts.connectionSettingsStore.sipServerUrl : undefined);
  return {
    getStreamServerUrl,
    getStreamAuthorizationUser: getAuthorizationUser,
    hasStreamModerator: () => parts.profileStore.state.hasModerator(getActiveStreamNumber()),
    // A watched stream isn't enough: after a sign-out `getStreamServerUrl` gives `undefined`, so
    // this turns false although the stream still has its number.
    hasStreamIdentity: () => Boolean(getActiveStreamNumber() && getStreamServerUrl() && getAuthorizationUser()),
  };
}

export function subscribeDeepLinks(
  parts: Needs<
    | ConnectionReferences
    | 'applicationPage'
    | 'shellApi'
    | 'appSettingsState'
    | 'appSettingsCommands'
    | 'connectionSettingsStore'
    | 'callWhenConnected'
    | 'callToServerByLink'
  >,
): void {
  // Lets the handling of a link notice the end of the application: the signal is among the ports,
  // so work that is already under way can see it too.
  const life = new AbortController();
  parts.applicationPage.lifecycle.onShutdownSync(() => life.abort());
  const ports = {
    ...parts,
    connections: connectionsOf(parts),
    readDialedValue,
    signal: life.signal,
  };
  // The listener stays registered with the shell, so it asks the signal itself and ignores a link
  // that comes during or after the shutdown.
  parts.shellApi.onOpenUrl((link) => {
    if (!life.signal.aborted) void handleDeepLink(link, ports);
  });
}

export function toggleUserCallRoutes(
  parts: Needs<
    | RouteNeeds
    | 'userConnectionStateStore'
    | 'userChatFeature'
    | 'participantsStore'
    | 'ConferenceParticipantsStore'
    | 'contactsStore'
    | 'hasAvailableRegularAuth'
  >,
): void {
  // The spread gives the stores under their own names. The entries after it give this connection's
  // stores the general names that the route definition expects.
  parts.effect(() =>
    defineToggleUserCallRoutes({
      ...parts,
      profile: parts.profileStore.state,
      connection: parts.userConnectionStateStore.state,
      chatFeature: parts.userChatFeature,
      conferenceParticipantsStore: parts.ConferenceParticipantsStore,
    }),
  );
}

export function toggleSessionCallRoutes(
  parts: Needs<
    | RouteNeeds
    | 'sessionConnectionStateStore'
    | 'sessionChatFeature'
    | 'SessionConferenceParticipantsStore'
    | 'hasReadyAuth'
    | 'hasDifferentServer'
  >,
): void {
  // The same scheme for the session, but with other conditions: `hasReadyAuth` and
  // `hasDifferentServer` are among the parts here, which the user's routes do without.
  parts.effect(() =>
    defineToggleSessionCallRoutes({
      ...parts,
      profile: parts.profileStore.state,
      connection: parts.sessionConnectionStateStore.state,
      chatFeature: parts.sessionChatFeature,
      conferenceParticipantsStore: parts.SessionConferenceParticipantsStore,
    }),
  );
}

export function toggleStreamRoutes(
  parts: Needs<
    | RouteNeeds
    | 'userConnectionStateStore'
    | 'streamChatFeature'
    | 'streamParticipantsStore'
    | 'streamsStore'
    | 'contactsStore'
  >,
): void {
  // A stream has no connection of its own here, so the user's state is passed, while the chat and
  // the participants are those of the stream.
  parts.effect(() =>
    defineToggleStreamRoutes({
      ...parts,
      profile: parts.profileStore.state,
      connection: parts.userConnectionStateStore.state,
      chatFeature: parts.streamChatFeature,
      participantsStore: parts.streamParticipantsStore,
    }),
  );
}

export function bindRemoteMedia({ application, hasCallInProgress }: Needs<'application' | 'hasCallInProgress'>): void {
  // Passes the question itself, so the kernel can ask it again whenever a call begins or ends.
  application.bindings.connectRemoteMedia(hasCallInProgress);
}

export function bindKernelToCalls({
  page,
  application,
  appState,
  userConnectionStateStore,
  hasCallInProgress,
  hasAnyCallActive,
  hasActiveStream,
}: Needs<
  | 'page'
  | 'application'
  | 'appState'
  | 'userConnectionStateStore'
  | 'hasCallInProgress'
  | 'hasAnyCallActive'
  | 'hasActiveStream'
>): void {
  // Taken off the state and called without it later, so it must not depend on `this`.
  const { hasIncomingAvailable } = userConnectionStateStore.state;
  // The kernel gets four questions and no store, so it learns whether there are calls or streams
  // without being able to act on them.
  page.setConnectionStateStore({
    hasIncomingAvailable,
    hasCallInProgress,
    hasActiveCall: hasAnyCallActive,
    hasActiveStream,
  });
  // A watched stream counts as online just like a call, so the mode holds when a call ends while a
  // stream is still active.
  application.bindings.connectAppSettings({
    onlineMode: {
      // A call that is being hung up is still in progress.
      hasAvailable: () => hasCallInProgress() || hasActiveStream(),
      hasActiveFullscreen: () => appState.screenFull.active,
    },
  });
}

/**
 * What is only being prepared when the computer falls asleep would ring others, or take the user into a room, hours later.
 * A broken call is the redial's own matter.
 */
export function giveUpNewCallsForSleep({
  effect,
  appState,
  giveUpNewCalls,
}: Needs<'effect' | 'appState' | 'giveUpNewCalls'>): void {
  // Reacts to the state turning suspended. What `reactOnTrue` returns goes on to `effect`, which
  // ends the reaction with the application.
  effect(() => reactOnTrue(() => appState.isSuspended, giveUpNewCalls));
}

export function bindVideoPositioning({
  application,
  appSettingsState,
  remoteMediaStore,
  mediaDevicesStore,
}: Needs<'application' | 'appSettingsState' | 'remoteMediaStore' | 'mediaDevicesStore'>): void {
  // Each entry is a function, so the kernel reads the present state whenever it asks. Without a
  // real preview track the last one gives `undefined`, and there is no self view to place.
  application.bindings.connectVideoPositioning({
    isSuperCompact: () => appSettingsState.isSuperCompactMode,
    shouldExpandContent: () => appSettingsState.isMoveContentVideoToFullPosition,
    // `undefined` while no contented stream is there.
    contentStreamId: () => remoteMediaStore.contentedStream?.id,
    // The tile of the self view keeps one id, whichever track it shows.
    previewTrackId: () =>
      mediaDevicesStore.state.systemDevices.getVideoPreview().realTrack ? ID_USER_MEDIA : undefined,
  });
}
