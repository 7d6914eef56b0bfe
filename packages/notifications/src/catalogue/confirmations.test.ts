/*
 * Checks how the promise of a question ends and what then stays in the store's list. Each test
 * builds its own store, asks through the notificator and answers by invoking an action of the
 * confirmation shown at that moment, so the question has to be asked first.
 */
import { expect, test } from 'vitest';

import { hasActionCanceledError } from '../actionCanceledError';
import { createNotificationsStore, type NotificationsStore } from '../store/createNotificationsStore';
import { ID_ACTION_DO_NOT_SHOW_AGAIN, ID_ACTION_DO_YES } from './confirmations';

/** How a question ended, or "open". */
function watch(question: Promise<unknown>) {
  const watched = { end: 'open' };
  // Handling the rejection here keeps a canceled question from surfacing as an unhandled one.
  question.then(
    () => (watched.end = 'agreed'),
    (error: unknown) => (watched.end = hasActionCanceledError(error) ? 'canceled' : String(error)),
  );
  return watched;
}

/**
 * With no confirmation shown, or no action of that id, this does nothing and the question stays
 * open.
 */
const answer = ({ state }: NotificationsStore, wanted: string) =>
  state.shownByType.confirmation[0]?.actions.find(({ id }) => id === wanted)?.invoke();

const firstId = ({ state }: NotificationsStore) => state.notifications[0]?.id ?? '';

// `left` tells hiding from removal: a hidden item also calls `onClose`, so its question is
// canceled while the item stays in the list. After the next question, the 1 is that new question.
test.each<[title: string, act: (store: NotificationsStore) => void, end: string, left: number]>([
  ['yes', (store) => answer(store, ID_ACTION_DO_YES), 'agreed', 0],
  ['yes, always', (store) => answer(store, ID_ACTION_DO_NOT_SHOW_AGAIN), 'agreed', 0],
  ['no', ({ state }) => state.shownByType.confirmation[0]?.remove(), 'canceled', 0],
  ['hidden by its caller', ({ notificator }) => notificator.confirms.confirmRemoveContact.hide(), 'canceled', 0],
  [
    'hidden from outside',
    (store) => store.executableActions.hideNotification.execute({ id: firstId(store) }),
    'canceled',
    1,
  ],
  ['the next question', (store) => void watch(store.notificator.confirms.confirmHangUp.show()), 'canceled', 1],
  ['a pause', (store) => store.pause(), 'canceled', 0],
  ['the end of the store', (store) => store.suspend(), 'canceled', 1],
])('%s ends a question', async (_title, act, end, left) => {
  const store = createNotificationsStore();
  const question = watch(store.notificator.confirms.confirmRemoveContact.show());
  // Gives the handlers of `watch` one turn: a question that had settled at once, as a switched-off
  // one does, would no longer be "open".
  await Promise.resolve();
  expect(question.end).toBe('open');
  act(store);
  await expect.poll(() => question.end).toBe(end);
  expect(store.state.notifications).toHaveLength(left);
});

test('after "yes, always" a question counts as agreed and is not asked any more', async () => {
  const store = createNotificationsStore();
  const { confirmClearHistory, confirmClearChat } = store.notificator.confirms;
  const first = confirmClearHistory.show();
  answer(store, ID_ACTION_DO_NOT_SHOW_AGAIN);
  await first;
  // Resolves without a new notification, because `showConfirmation` finds the category switched
  // off. The switch belongs to one category, so `confirmClearChat` stays active.
  await confirmClearHistory.show();
  expect(store.state.notifications).toEqual([]);
  expect([confirmClearHistory.hasActive(), confirmClearChat.hasActive()]).toEqual([false, true]);
});

test('an untrusted certificate is never agreed to without an answer', async () => {
  // Stored as switched off, yet the question must still appear: `completeSettings` ignores stored
  // items of uncontrolled groups.
  const stored = {
    id: 'GROUP_SERVER_CERTIFICATE',
    items: { CONFIRM_UNTRUSTED_CERTIFICATE: { id: '', active: false } },
  };
  const initialState = {
    settings: { groups: { GROUP_SERVER_CERTIFICATE: stored } },
    notificationsStack: { _stack: {} },
  };
  const store = createNotificationsStore({ initialState });
  const { confirmUntrustedCertificate } = store.notificator.uncontrolled.serverCertificate;

  const question = watch(confirmUntrustedCertificate.show({ serverUrl: 'conf.example.org', fingerprint256: 'AB:CD' }));
  expect(store.state.shownByType.confirmation.map(({ actions }) => actions.map(({ id }) => id))).toEqual([
    [ID_ACTION_DO_YES],
  ]);
  answer(store, ID_ACTION_DO_YES);
  await expect.poll(() => question.end).toBe('agreed');

  // Switched off while the store runs, the question can't be put. That has to count as canceled,
  // whereas a switchable question would count as agreed.
  store.executableActions.deactivateGroup.execute('GROUP_SERVER_CERTIFICATE');
  const unaskable = watch(confirmUntrustedCertificate.show({ serverUrl: 'conf.example.org', fingerprint256: 'AB:CD' }));
  await expect.poll(() => unaskable.end).toBe('canceled');
});

test('both prompts of the installable application go together', async () => {
  const { notificator, state } = createNotificationsStore();
  const question = watch(notificator.uncontrolled.pwa.confirmInstallApp.show());
  // `hide` removes by category, not by entry, so it reaches the other prompt too.
  notificator.uncontrolled.pwa.confirmUpdate.hide();
  await expect.poll(() => question.end).toBe('canceled');
  expect(state.notifications).toEqual([]);
});
