/*
 * Ties the panels of the side column to three sources of calls: the user connection, the session
 * connection and the stream. Each exported function describes its stages, hands them to a
 * `CallPanels`, and runs a reaction that resets the panels and then starts the stage that fits the
 * new state. The reactions act on changes, not on the state they find at their start. The returned
 * functions end the reactions and withdraw the routes, without opening a default route.
 */
import { compareShallow, reaction, when } from 'mobx';

import type { ChatFeature } from '../../chat';
import type { ConnectionState } from '../../connection';
import { routes, type RouteDescription } from '../../navigation';
import type { StreamsStore } from '../../streams';
import {
  defineActivateChatRoute,
  defineActivateParticipantsRoute,
  defineActivatePurgatoryRoute,
  hasAvailableInterpreterChannels,
  resolveActivateInterpreterRoute,
  resolveActivateParticipantsPeerToPeerRoute,
  type ParticipantsReadiness,
  type RouteContext,
} from './activators';
import { CallPanels, type Availability, type Stage } from './CallPanels';
import { openUnasked } from './openUnasked';

// One rule for each source of calls. Each returns its end.

type Source = RouteContext & { connection: ConnectionState['state']; chatFeature: ChatFeature };
type Moderated = { participantsStore: ParticipantsReadiness; contactsStore: { readonly isSyncedContacts: boolean } };
type Conference = { conferenceParticipantsStore: ParticipantsReadiness };

const { DIALPAD_ROUTE, HOME_ROUTE } = routes;
/**
 * The reactions build a new object at each run. Compared by identity it would differ every time,
 * and the panels would be reset though no field had changed.
 */
const BY_FIELDS = { equals: compareShallow };

const offer = (route: RouteDescription, holds: () => boolean): Availability => ({ routes: [route], holds });

/**
 * People can be added only while the list at `id`, or a child route of it, is open. A list that
 * the store doesn't know counts as closed.
 */
const offerAddParticipants = (source: Source & Moderated, route: RouteDescription, { id }: RouteDescription) =>
  offer(route, () => {
    const isListOpen = source.navigationStore.getRouteById(id)?.activeOrActiveChildren ?? false;
    return isListOpen && source.participantsStore.isActive && source.contactsStore.isSyncedContacts;
  });

/**
 * The activator opens the pad at once. The availability then withdraws the route when the
 * connection leaves the waiting room.
 */
const waitingRoomOf = ({ navigationStore, connection }: Source, route: RouteDescription): Stage => ({
  activators: [defineActivatePurgatoryRoute(navigationStore, route)],
  availabilities: [offer(route, () => connection.hasPurgatoryRoom())],
});

export function defineToggleUserCallRoutes(
  source: Source & Moderated & Conference & { hasAvailableRegularAuth: () => boolean },
): () => void {
  const { navigationStore, connection, chatFeature, participantsStore, conferenceParticipantsStore } = source;
  const hasPeerToPeerCall = () => connection.hasCallActive() && connection.hasPeerToPeerCall();
  const waitingRoom = waitingRoomOf(source, routes.USER_PURGATORY_ROUTE);
  // The order of the activators is their precedence: the interpreter's panel comes first and the
  // chat last. One that waits holds up those behind it until it opens or rejects.
  const call: Stage = {
    activators: [
      resolveActivateInterpreterRoute(source),
      resolveActivateParticipantsPeerToPeerRoute(source, { ...source, hasPeerToPeerCall }),
      defineActivateParticipantsRoute(source, routes.PARTICIPANTS_ROUTE, participantsStore, connection.getRoom),
      defineActivateParticipantsRoute(source, routes.CONFERENCE_PARTICIPANTS_ROUTE, conferenceParticipantsStore),
      defineActivateChatRoute(source, routes.USER_CHAT_ROUTE, chatFeature.chatService),
    ],
    availabilities: [
      {
        routes: [routes.CHANNEL_SETTINGS_ROUTE, routes.INTERPRETER_ROUTE],
        // Both routes share one condition, so they come and go together.
        holds: () => hasAvailableInterpreterChannels(source.profile),
      },
      offer(routes.PARTICIPANTS_ROUTE, () => participantsStore.isActive),
      offer(routes.CONFERENCE_PARTICIPANTS_ROUTE, () => conferenceParticipantsStore.isActive),
      offer(routes.USER_CHAT_ROUTE, () => connection.hasCallActive() && chatFeature.hasAvailableToStartChat()),
      offer(routes.PARTICIPANTS_PEER_TO_PEER_ROUTE, hasPeerToPeerCall),
      offerAddParticipants(source, routes.ADD_PARTICIPANTS_ROUTE, routes.PARTICIPANTS_ROUTE),
    ],
  };
  const panels = new CallPanels(navigationStore, [waitingRoom, call], () =>
    openUnasked(navigationStore, connection.hasOutgoingOrConfirmedCall() ? HOME_ROUTE : DIALPAD_ROUTE),
  );

  const stopWatching = reaction(
    () => {
      // The waiting room is asked about first, so it wins even if the call counts as active too.
      const stage = connection.hasPurgatoryRoom() ? waitingRoom : connection.hasCallActive() ? call : undefined;
      // Another room has other people and other rights: everything is decided anew.
      return { stage, room: stage && connection.getRoom() };
    },
    ({ stage }) => {
      // Has to come before `start`: a reset raises the generation, and would bring a stage that
      // has just begun to nothing.
      panels.reset();
      if (stage) panels.start(stage);
    },
    BY_FIELDS,
  );
  return () => {
    // The reaction ends before the panels do, so that no change can start a stage once they are
    // stopped.
    stopWatching();
    panels.stopAll();
  };
}

export function defineToggleSessionCallRoutes(
  source: Source & Conference & Record<'hasReadyAuth' | 'hasDifferentServer', () => boolean>,
): () => void {
  const { navigationStore, connection, chatFeature, conferenceParticipantsStore, hasDifferentServer } = source;
  const waitingRoom = waitingRoomOf(source, routes.SESSION_PURGATORY_ROUTE);
  const call: Stage = {
    activators: [
      defineActivateParticipantsRoute(
        source,
        routes.SESSION_CONFERENCE_PARTICIPANTS_ROUTE,
        conferenceParticipantsStore,
      ),
      defineActivateChatRoute(source, routes.SESSION_CHAT_ROUTE, chatFeature.chatService),
    ],
    availabilities: [
      offer(routes.SESSION_CONFERENCE_PARTICIPANTS_ROUTE, () => conferenceParticipantsStore.isActive),
      offer(routes.SESSION_CHAT_ROUTE, () => connection.hasCallActive() && chatFeature.hasAvailableToStartChat()),
    ],
  };
  // Leaves a dial pad that is already the active route alone, as a reset may come when the user is
  // there.
  const toDialpad = () => {
    if (navigationStore.activeRoute?.id !== DIALPAD_ROUTE.id) openUnasked(navigationStore, DIALPAD_ROUTE);
  };
  // The open route stays if neither branch applies: with no call in progress, the same server and
  // a connection that still stands, a reset moves the user nowhere.
  const panels = new CallPanels(navigationStore, [waitingRoom, call], () => {
    if (connection.hasCallInProgress()) openUnasked(navigationStore, HOME_ROUTE);
    else if (hasDifferentServer() || connection.hasDisconnected()) toDialpad();
  });

  // Does nothing until a call has waited for its authorization, so it can be called at any time.
  let stopWaitingForAuth = () => {};
  // The effect doesn't take `isDisconnected`, but a change of it has to run the effect: the reset
  // then chooses the default route by the new state.
  const stopWatching = reaction(
    () => ({
      isCallActive: connection.hasCallActive(),
      isWaiting: connection.hasPurgatoryRoom(),
      isDisconnected: connection.hasDisconnected(),
    }),
    ({ isCallActive, isWaiting }) => {
      // A wait left over from an earlier state could otherwise start the panels of a call that has
      // ended or gone to the waiting room.
      stopWaitingForAuth();
      panels.reset();
      if (isWaiting) panels.start(waitingRoom);
      else if (isCallActive) stopWaitingForAuth = when(source.hasReadyAuth, () => panels.start(call));
    },
    BY_FIELDS,
  );
  // An attempt may end while its connection stays.
  const stopWatchingAttempt = reaction(connection.hasCallInProgress, (isInProgress) => {
    // In these three states the reaction above has the say.
    const isIdle = !connection.hasDisconnected() && !connection.hasCallActive() && !connection.hasPurgatoryRoom();
    // When an attempt at another server fails before its call is active, the three values watched
    // above may all stay as they were. This is then what leads back to the dial pad.
    if (!isInProgress && isIdle && hasDifferentServer()) toDialpad();
  });
  return () => {
    stopWatching();
    stopWatchingAttempt();
    // A `when` that is still pending would otherwise start the panels after they have been
    // stopped.
    stopWaitingForAuth();
    panels.stopAll();
  };
}

export function defineToggleStreamRoutes(
  source: Source & Moderated & { streamsStore: Pick<StreamsStore, 'isActiveStream' | 'activeStream'> },
): () => void {
  const { navigationStore, connection, chatFeature, participantsStore, streamsStore } = source;
  // The room of the connection comes first, and the number of the active stream stands in while
  // there is none. The activator uses it to ask for the moderator's right.
  const getRoom = () => connection.getRoom() || streamsStore.activeStream?.number;
  const stream: Stage = {
    activators: [
      defineActivateParticipantsRoute(source, routes.STREAM_PARTICIPANTS_ROUTE, participantsStore, getRoom),
      defineActivateChatRoute(source, routes.STREAM_CHAT_ROUTE, chatFeature.chatService),
    ],
    availabilities: [
      offer(routes.STREAM_PARTICIPANTS_ROUTE, () => participantsStore.isActive),
      offer(routes.STREAM_CHAT_ROUTE, () => streamsStore.isActiveStream && chatFeature.hasAvailableToStartChat()),
      offerAddParticipants(source, routes.ADD_STREAM_PARTICIPANTS_ROUTE, routes.STREAM_PARTICIPANTS_ROUTE),
    ],
  };
  // The stream is read at each fallback, so a reset leads home while one is active and to the dial
  // pad after it has ended.
  const panels = new CallPanels(navigationStore, [stream], () =>
    openUnasked(navigationStore, streamsStore.isActiveStream ? HOME_ROUTE : DIALPAD_ROUTE),
  );

  // The id is watched because a switch from one stream to another can leave `isActive` true. The
  // id alone then shows that the panels have to be decided anew.
  const stopWatching = reaction(
    () => ({ isActive: streamsStore.isActiveStream, id: streamsStore.activeStream?.id }),
    ({ isActive }) => {
      panels.reset();
      if (isActive) panels.start(stream);
    },
    BY_FIELDS,
  );
  return () => {
    stopWatching();
    panels.stopAll();
  };
}
