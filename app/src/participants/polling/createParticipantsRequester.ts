/*
 * Keeps a worker polling for the room that an observable getter names. A MobX reaction hands each
 * new room to `run`, which stops the old polling and starts the next; the inner handle attaches
 * the listeners, starts the worker and detaches them again. Failures pass a filter before they
 * reach the notice and `onFailed`. `onStopped` runs before each `onStarted`, so whatever the
 * listeners hold can be cleared between two rooms.
 */
import type { DebugLogger } from '@pelora/features';
import { isAbortedOrCanceled } from '@pelora/fetch-json';
import { reaction } from 'mobx';

import type { ParticipantsSnapshot } from '../contracts';
import { isAuthenticationError, type ParticipantsNotificator, readErrorMessage, resolveErrorHandle } from './errors';
import type { ParticipantsFromWorker } from './ParticipantsFromWorker';
import type { PollingTarget } from './ParticipantsWorker';

type Listeners = {
  getParticipantsFromWorker: () => ParticipantsFromWorker;
  onStarted: () => void;
  onConnected: () => void;
  onReceiveParticipants: (snapshot: ParticipantsSnapshot) => void;
  /** Also when nothing was started. */
  onStopped: () => void;
};

/** Listens to a worker for as long as it lets it poll. */
function resolveRequesterParticipants(listeners: Listeners & { onError: (error: unknown) => void }) {
  let worker: ParticipantsFromWorker | undefined;
  const subscriptions: (() => void)[] = [];
  return {
    start(target: PollingTarget): void {
      listeners.onStarted();
      worker ??= listeners.getParticipantsFromWorker();
      // Attached before `worker.start`, so that nothing the worker reports from its start on is
      // missed.
      subscriptions.push(
        worker.onReceiveParticipants(listeners.onReceiveParticipants),
        worker.onConnected(listeners.onConnected),
        worker.onError(listeners.onError),
      );
      worker.start(target);
    },
    stop(): void {
      // `splice(0)` empties the array while handing out its entries, so a second stop ends no
      // subscription twice.
      for (const end of subscriptions.splice(0)) end();
      worker?.stop();
      listeners.onStopped();
    },
  };
}

export type ParticipantsRequesterOptions = Listeners & {
  /** Observable. */
  getActiveRoom: () => string | undefined;
  /** Asked once for each room. */
  hasModerator: (room: string) => boolean;
  onFailed: () => void;
  notificator: ParticipantsNotificator;
  debug: DebugLogger;
};

/** While subscribed, it polls the participants of whichever room is the active one. */
export function createParticipantsRequester({
  getActiveRoom,
  hasModerator,
  onFailed,
  notificator,
  debug,
  ...listeners
}: ParticipantsRequesterOptions) {
  const errorHandle = resolveErrorHandle(notificator);
  const handle = resolveRequesterParticipants({
    ...listeners,
    onConnected() {
      errorHandle.hide();
      listeners.onConnected();
    },
    onError(error) {
      debug('processError', readErrorMessage(error));
      // These failures are logged above but go no further: a cancelled request, for one, must not
      // count as a failed polling.
      if (!error || isAbortedOrCanceled(error) || isAuthenticationError(error)) return;
      errorHandle.show(error);
      onFailed();
    },
  });
  let stopFollowing: (() => void) | undefined;

  function run(conference: string | undefined) {
    handle.stop();
    if (!conference) return;
    debug('update conference', conference);
    // The role is read in the reaction's effect, which MobX doesn't track, so a change of rights
    // alone doesn't run this again.
    handle.start({ conference, isModerator: hasModerator(conference) });
  }

  return {
    subscribe: (): void => {
      // Ends an earlier reaction, so that subscribing twice leaves only one.
      stopFollowing?.();
      stopFollowing = reaction(getActiveRoom, run, { fireImmediately: true });
    },
    unsubscribe: (): void => {
      // The reaction ends before the polling does, so that no change of room can start it again
      // afterwards.
      stopFollowing?.();
      stopFollowing = undefined;
      handle.stop();
    },
  };
}
