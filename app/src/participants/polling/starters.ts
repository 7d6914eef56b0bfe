/*
 * Ties the polling of participants to the state of a call or a watched stream, and writes the
 * results into a participants store. Each exported function supplies a rule: which room is meant
 * and when it has to be polled. `defineStarter` toggles a requester by that condition, and the
 * requester in turn follows the room. The caller gets `start`, `stop` and `restart`; nothing is
 * observed before the first of them.
 */
import { createDebugLogger } from '@pelora/features';
import { togglePredicateReaction } from '@pelora/framework';

import type { ParticipantsStoreInstance } from '../list/createParticipantsStore';
import { createParticipantsRequester, type ParticipantsRequesterOptions } from './createParticipantsRequester';

type Common = Pick<ParticipantsRequesterOptions, 'getParticipantsFromWorker' | 'notificator'> & {
  /** None for a guest's call: whom a room on another server knows as a moderator is somebody else. */
  profileStore?: { state: { hasModerator: (room?: string) => boolean } };
  participantsStore: ParticipantsStoreInstance;
};
type Call = { getRoom: () => string | undefined; hasCallActive: () => boolean; hasPeerToPeerCall: () => boolean };
type OfCall = Common & { connectionStateStore: { state: Call } };
type OfStream = Common & { streamsStore: { readonly activeStream: { number: string } | undefined } };

/**
 * `hasToPoll` decides whether there is polling at all, `getActiveRoom` for which room. A change of
 * room while the condition holds is left to the requester.
 */
type Rule = {
  name: string;
  getActiveRoom: () => string | undefined;
  hasToPoll: () => boolean;
  fireImmediately: boolean;
};

/**
 * Without a profile store the answer is false, so a guest is never treated as a moderator.
 */
const hasModerator = ({ profileStore }: Pick<Common, 'profileStore'>, room: string | undefined) =>
  profileStore?.state.hasModerator(room) ?? false;

/** Fills a store for as long as the rule's condition holds. */
function defineStarter(
  { participantsStore: store, getParticipantsFromWorker, notificator, ...source }: Common,
  { name, getActiveRoom, hasToPoll, fireImmediately }: Rule,
) {
  const debug = createDebugLogger(name);
  const requester = createParticipantsRequester({
    getParticipantsFromWorker,
    getActiveRoom,
    notificator,
    debug,
    hasModerator: (room) => hasModerator(source, room),
    onStarted: store.setAvailable,
    onConnected: store.setActive,
    onFailed: store.setFailed,
    onReceiveParticipants: store.setParticipants,
    onStopped: store.resetParticipantsWithStatus,
  });
  let unbind: (() => void) | undefined;

  // Ends the watching of the condition first, then the polling. The requester reports its stop
  // even if it was idle, so the store is reset each time.
  const release = () => {
    unbind?.();
    unbind = undefined;
    requester.unsubscribe();
  };
  const bind = () => {
    // Makes `start` repeatable: a second call replaces the first binding instead of adding one.
    // `restart` can therefore use the same function.
    release();
    unbind = togglePredicateReaction(hasToPoll, requester.subscribe, requester.unsubscribe, { fireImmediately });
  };
  const logged = (step: string, run: () => void) => () => {
    debug(step);
    run();
  };
  return { start: logged('start', bind), stop: logged('stop', release), restart: logged('restart', bind) };
}

function defineCallStarter(name: string, isForModerator: boolean, inputs: OfCall) {
  const { state: call } = inputs.connectionStateStore;
  // The two call starters differ only in this comparison, so at most one of them polls for the
  // same inputs. In a moderated room `true === true` holds for the moderator's starter, and `true
  // === false` keeps the other idle; for a guest it is the reverse.
  const hasRole = () => hasModerator(inputs, call.getRoom()) === isForModerator;
  return defineStarter(inputs, {
    name,
    getActiveRoom: () => call.getRoom(),
    hasToPoll: () => call.hasCallActive() && !call.hasPeerToPeerCall() && hasRole(),
    fireImmediately: true,
  });
}

/** For a conference that the user moderates. */
export const defineStartParticipants = (inputs: OfCall) => defineCallStarter('defineStartParticipants', true, inputs);

/** For a conference that the user doesn't moderate. */
export const defineStartConferenceParticipants = (inputs: OfCall) =>
  defineCallStarter('defineStartConferenceParticipants', false, inputs);

/** For the conference of the watched stream, while the user moderates it. */
export function defineStartParticipantsFromStream(inputs: OfStream) {
  const getActiveRoom = () => inputs.streamsStore.activeStream?.number;
  return defineStarter(inputs, {
    name: 'defineStartParticipantsFromStream',
    getActiveRoom,
    // No watched stream means no room, and the check keeps the profile store from being asked
    // about `undefined`.
    hasToPoll: () => getActiveRoom() !== undefined && hasModerator(inputs, getActiveRoom()),
    fireImmediately: false,
  });
}
