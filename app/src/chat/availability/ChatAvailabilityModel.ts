/*
 * Keeps the availability of a chat as a state machine inside an observable model. The setters send
 * events, and the machine decides whether an event leads anywhere from the present state. The
 * views translate the state into questions that reactions can watch.
 */
import { types } from 'mobx-state-tree';
import { createMachine, initialTransition, transition } from 'xstate';

/**
 * An event that the present state doesn't list changes nothing, and callers rely on this. A
 * repeated EVENT_AVAILABLE leaves ACTIVE as it is, so a regular check doesn't register the name
 * again. A late EVENT_ACTIVE can't revive NOT_AVAILABLE. EVENT_NOT_SYNCED stands at the root and
 * therefore works from everywhere.
 */
const ChatAvailability = createMachine({
  id: 'chat',
  initial: 'NOT_SYNCED',
  on: { EVENT_NOT_SYNCED: '.NOT_SYNCED' },
  states: {
    NOT_SYNCED: { on: { EVENT_SYNC_IN_PROGRESS: 'SYNC_IN_PROGRESS' } },
    SYNC_IN_PROGRESS: { on: { EVENT_AVAILABLE: 'AVAILABLE', EVENT_NOT_AVAILABLE: 'NOT_AVAILABLE' } },
    /** Enabled in the conference; the user's name is being registered. */
    AVAILABLE: { on: { EVENT_NOT_AVAILABLE: 'NOT_AVAILABLE', EVENT_ACTIVE: 'ACTIVE' } },
    NOT_AVAILABLE: { on: { EVENT_AVAILABLE: 'AVAILABLE' } },
    ACTIVE: { on: { EVENT_NOT_AVAILABLE: 'NOT_AVAILABLE', EVENT_BANNED: 'BANNED' } },
    BANNED: { on: { EVENT_NOT_AVAILABLE: 'NOT_AVAILABLE', EVENT_ACTIVE: 'ACTIVE' } },
  },
});

export const ChatAvailabilityModel = types
  .model('ChatAvailability', { isModerator: false })
  .volatile(() => ({ state: initialTransition(ChatAvailability)[0] }))
  .views((self) => ({
    get isNotSynced() {
      return self.state.matches('NOT_SYNCED');
    },
    get isSyncInProgress() {
      return self.state.matches('SYNC_IN_PROGRESS');
    },
    get isAvailable() {
      return self.state.matches('AVAILABLE');
    },
    get isNotAvailable() {
      return self.state.matches('NOT_AVAILABLE');
    },
    get isActive() {
      return self.state.matches('ACTIVE');
    },
    get isBanned() {
      return self.state.matches('BANNED');
    },
    /** The service runs, and the messages are kept. */
    get isActivated() {
      // A ban or its end moves between these two states without changing this value, so whoever
      // watches it sees no restart.
      return this.isActive || this.isBanned;
    },
  }))
  .actions((self) => {
    // `transition` is pure and returns the next state first; assigning it is what observers
    // notice.
    const resolveSend = (type: string) => () => {
      [self.state] = transition(ChatAvailability, self.state, { type });
    };
    return {
      setIsModerator(isModerator: boolean) {
        self.isModerator = isModerator;
      },
      setNotSynced: resolveSend('EVENT_NOT_SYNCED'),
      setSyncInProgress: resolveSend('EVENT_SYNC_IN_PROGRESS'),
      setNotAvailable: resolveSend('EVENT_NOT_AVAILABLE'),
      setAvailable: resolveSend('EVENT_AVAILABLE'),
      setActive: resolveSend('EVENT_ACTIVE'),
      setBanned: resolveSend('EVENT_BANNED'),
    };
  });
