/*
 * Models one user's channel in one room: its status, its listeners and a queue of messages for
 * each direction. Status events go through `statusMachine`, and the views read the resulting
 * state. Two subscribers start with the entry: one empties both queues when availability changes,
 * the other removes the entry from its table once nobody listens. `drainQueue` is how the queues
 * are read from outside.
 */
import { createQueueModel } from '@pelora/framework';
import { reaction, when } from 'mobx';
import { addDisposer, getParent, type Instance, types } from 'mobx-state-tree';
import { initialTransition, transition } from 'xstate';

import { createReaction, type ReactionMessage, type ReceivedMessage, withNewId } from './ReactionMessage';
import type { ServiceChannelAccessKeys, ServiceChannelAuth } from './ServiceChannelAuth';
import { type StatusEvent, statusMachine } from './statusMachine';

/** Others can send at any rate. What would wait behind these is dropped. */
const MOST_RECEIVED = 50;

/**
 * Optional, so that an entry can be created without naming its queues, which then start empty.
 */
const MessageQueue = types.optional(createQueueModel(types.frozen<ReactionMessage>()), {});

/** The channel of one user in one room. It is gone with its last listener: hold it only while you are one. */
export const ServiceChannelStore = types
  .model('ServiceChannelStore', {
    id: types.identifier,
    auth: types.frozen<ServiceChannelAuth>(),
    outputMessages: MessageQueue,
    inputReactions: MessageQueue,
    listeners: types.map(types.literal(true)),
  })
  .volatile(() => ({ syncState: initialTransition(statusMachine)[0] }))
  .views((self) => ({
    hasEmptyListeners: () => self.listeners.size === 0,
    get isIdle() {
      return self.syncState.value === 'IDLE';
    },
    get isLoading() {
      return self.syncState.value === 'LOADING';
    },
    get isNotAvailable() {
      return self.syncState.value === 'NOT_AVAILABLE';
    },
    get isAvailable() {
      return self.syncState.value === 'AVAILABLE';
    },
    get accessKeys() {
      return self.syncState.context.accessKeys;
    },
  }))
  .actions((self) => {
    // `transition` is pure and returns the next state with a list of actions. Only the state is
    // kept here.
    const send = (event: StatusEvent) => {
      [self.syncState] = transition(statusMachine, self.syncState, event);
    };
    return {
      setLoading: () => send({ type: 'EVENT_SET_LOADING' }),
      setNotAvailable: () => send({ type: 'EVENT_SET_NOT_AVAILABLE' }),
      setAvailable: (accessKeys: ServiceChannelAccessKeys) => send({ type: 'EVENT_SET_AVAILABLE', accessKeys }),
      setIdle: () => send({ type: 'EVENT_SET_IDLE' }),

      // Listeners are keys of a map: adding the same id twice counts once, and a single removal
      // takes it away.
      addListener: (listenerId: string) => void self.listeners.set(listenerId, true),
      removeListener: (listenerId: string) => void self.listeners.delete(listenerId),
      // Two levels up, past the map that holds this entry, is the table. After this call the entry
      // is dead.
      remove: () => getParent<{ removeById(id: string): void }>(self, 2).removeById(self.id),

      /** Gives the message's id. What is queued while the channel isn't available is never sent. */
      pushOutputReaction({ authorId, type }: { authorId: string; type: string }): string | undefined {
        // An unknown type queues nothing and gives undefined, so the caller can tell that no
        // reaction went out.
        const message = createReaction(authorId, type);
        if (message) self.outputMessages.push(message);
        return message?.id;
      },
      pushToOutputDeleteReaction(referenceId: string) {
        // The withdrawal has an id of its own. The reaction it takes back is named by
        // `referenceId`, which is the id that `pushOutputReaction` returned.
        self.outputMessages.push(withNewId({ type: 'delete_reaction', payload: { referenceId } }));
      },
      pushToInputReactions(message: ReceivedMessage) {
        // With 50 waiting, the 51st is dropped and the older ones stay.
        if (self.inputReactions.size < MOST_RECEIVED) self.inputReactions.push(withNewId(message));
      },
      resetMessages() {
        self.outputMessages.clear();
        self.inputReactions.clear();
      },
    };
  })
  .actions((self) => ({
    // Stands in a second block of actions because the subscribers need `remove` and
    // `resetMessages` from the first.
    afterCreate() {
      addDisposer(self, startResetMessagesSubscriber(self));
      addDisposer(self, startRemoveServiceChannelWhenEmptyListenersSubscriber(self));
    },
  }));

export type ServiceChannelEntry = Instance<typeof ServiceChannelStore>;

function startResetMessagesSubscriber(entry: { isAvailable: boolean; resetMessages(): void }): () => void {
  // Fires both ways. On becoming available it drops what was queued too early; on losing the
  // channel it drops what wasn't sent or read in time.
  return reaction(
    () => entry.isAvailable,
    () => entry.resetMessages(),
  );
}

function startRemoveServiceChannelWhenEmptyListenersSubscriber(entry: {
  hasEmptyListeners(): boolean;
  remove(): void;
}): () => void {
  // `when` checks at once, so an entry created without a listener would be removed straight away.
  // The table therefore creates it with its first one.
  return when(
    () => entry.hasEmptyListeners(),
    () => entry.remove(),
  );
}

/**
 * Hands over what is in a queue, oldest first: now, and whenever it fills again, with what else comes within
 * `gatheringMs`. Returns the end of it.
 */
export function drainQueue(
  queue: ServiceChannelEntry['inputReactions'],
  take: (message: ReactionMessage) => void,
  gatheringMs?: number,
): () => void {
  // Emptying the queue leaves `peek` without a message, so the next push changes it and sets off
  // the reaction again. Messages added by `take` itself are handled in the same loop.
  const drain = () => {
    for (let message = queue.pop(); message; message = queue.pop()) take(message);
  };
  return reaction(() => queue.peek, drain, { fireImmediately: true, delay: gatheringMs });
}
