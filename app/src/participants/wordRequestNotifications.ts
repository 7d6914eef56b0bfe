/*
 * Watches the raised hands in the participants store and keeps one desktop notice per hand,
 * leaving out the user's own. An outer reaction turns the watcher on and off with the moderated
 * room, and an inner one passes the current hands to `follow`, which compares them with
 * `announced`. Showing a notice is asynchronous, so `announce` checks afterwards whether its entry
 * still stands in that map.
 */
import { createDebugLogger } from '@pelora/features';
import { reaction } from 'mobx';

import type { Notificator } from '../shared';
import type { ParticipantFields } from './contracts';
import type { ParticipantsStoreInstance } from './list/createParticipantsStore';

const debug = createDebugLogger('defineReactionsNotifyAboutWordRequested');

/** Anybody can choose their name, and a notice grows with its text. */
const shortenName = (name: string) => name.replace(/^(.{23}).{2,}$/su, '$1…');

type WatcherInputs = {
  connectionStateStore: { state: { getUser: () => string | undefined } };
  participantsStore: Pick<ParticipantsStoreInstance, 'requestedWordGroup'>;
  notificator: Pick<Notificator, 'displayWordRequestAlert'>;
  toParticipants: () => void;
  sendShowWindow: () => void;
};

/** One notice for each hand that somebody else holds up. */
function defineReactionsNotifyAboutWordRequested(inputs: WatcherInputs) {
  const notice = inputs.notificator.displayWordRequestAlert.notifications.userRaisedHisHand;
  /** By number. One without an id is still on its way to the screen. */
  const announced = new Map<string, { id?: string }>();
  // Set only while subscribed, which is also how `onClick` knows whether the participants may be
  // opened.
  let stopWatching: (() => void) | undefined;

  function onClick() {
    debug('onNotificationClick');
    inputs.sendShowWindow();
    // The desktop may keep the notice for longer than the call lasts.
    if (stopWatching) inputs.toParticipants();
    void notice.hide();
  }

  async function announce({ number, displayName }: ParticipantFields) {
    const entry: { id?: string } = {};
    // Entered before the wait, so that a change of the hands in the meantime doesn't announce this
    // one twice.
    announced.set(number, entry);
    try {
      // A name of 24 characters stays whole, while one of 25 becomes its first 23 and an ellipsis.
      entry.id = (await notice.show({ userName: shortenName(displayName), onClick })) ?? undefined;
      if (entry.id === undefined) debug('userRaisedHisHand has not be shown from', number);
    } catch (error) {
      debug('failed to show notification', error);
    }
    // Compares the entry, not just the number: a hand that went down and up again during the wait
    // has a newer entry under the same number, and this notice is then out of date.
    const isCurrent = announced.get(number) === entry;
    // Forgotten after a failure, so that the next change of the hands tries again if this one is
    // still up.
    if (isCurrent && entry.id === undefined) announced.delete(number);
    if (!isCurrent && entry.id !== undefined) void notice.hideById(entry.id);
  }

  function follow(hands: readonly ParticipantFields[]) {
    const raised = new Set(hands.map(({ number }) => number));
    for (const [number, { id }] of announced) {
      if (raised.has(number)) continue;
      announced.delete(number);
      // Without an id the notice is still being shown. Its entry is gone from the map, so
      // `announce` hides it on arrival.
      if (id !== undefined) void notice.hideById(id);
    }
    for (const hand of hands) if (!announced.has(hand.number)) void announce(hand);
  }

  const getOthersHands = () => {
    const user = inputs.connectionStateStore.state.getUser();
    // `filter` gives a new array each time, so `follow` may run with the same hands as before. It
    // then changes nothing, as it acts on differences only.
    return inputs.participantsStore.requestedWordGroup.filter(({ number }) => number !== user);
  };

  function unsubscribe(): void {
    if (!stopWatching) return;
    stopWatching();
    stopWatching = undefined;
    announced.clear();
    void notice.hide();
  }

  function subscribe(): void {
    unsubscribe();
    // The reaction doesn't fire at once: hands that are already up are announced with the next
    // change of the group.
    stopWatching = reaction(getOthersHands, follow);
  }

  return { subscribe, unsubscribe };
}

/** Tells of raised hands while the user moderates the active room. Returns the end of it. */
export function startWordRequestNotifications({
  profileStore,
  getActiveRoom,
  ...inputs
}: WatcherInputs & {
  profileStore: { state: { hasModerator: (room?: string) => boolean } };
  getActiveRoom: () => string | undefined;
}): () => void {
  const watcher = defineReactionsNotifyAboutWordRequested(inputs);
  const getModeratedRoom = () => {
    const room = getActiveRoom();
    return room && profileStore.state.hasModerator(room) ? room : undefined;
  };
  // Going from one moderated room straight to another also calls `subscribe`, which first clears
  // the notices of the old room.
  const stopWatching = reaction(getModeratedRoom, (room) => (room ? watcher.subscribe() : watcher.unsubscribe()));
  return () => {
    stopWatching();
    watcher.unsubscribe();
  };
}
