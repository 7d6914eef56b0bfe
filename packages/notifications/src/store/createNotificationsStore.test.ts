/*
 * Drives whole stores from outside, through the catalogue, the actions and the observable state,
 * and checks what callers and screens get. Commands are called directly where the returned id or
 * the effect is enough, and through `run` where the outcome of the action matters. Each test makes
 * its own store, so the clock is the one thing they share. Several tests follow a store through
 * pause, suspension and destruction, where the order of the steps is what is being tested.
 */
import { autorun } from 'mobx';
import { afterEach, expect, test, vi } from 'vitest';

import { createNotificationsStore, type NotificationsStore } from './createNotificationsStore';

const INACTIVE = 'Notifications Store is suspended or destroyed';
const ignore = () => {};

/** Runs a command as the application does. */
const run = (store: NotificationsStore, command: (...parameters: never[]) => unknown, ...parameters: unknown[]) =>
  new Promise((onSuccess, onError) => store.actionFor(command).execute(parameters, { onSuccess, onError }));

const messages = (rows: readonly { message: string }[]) => rows.map(({ message }) => message);

// A fake clock left in place would reach the tests that follow, one of which waits for
// `setImmediate`.
afterEach(() => {
  vi.useRealTimers();
});

test('the stack keeps the newest 33', () => {
  const { notificator, state } = createNotificationsStore();
  notificator.call.errors.noAnswer.show();
  notificator.call.errors.youHaveActiveCall.show();
  // These make 34 additions in all. The last one finds 33 in the stack and drops the oldest,
  // 'noAnswer', so 'youHaveActiveCall' moves to the front.
  for (let count = 0; count < 32; count += 1) notificator.chat.errors.failedToClearChat.show();
  expect(state.notifications).toHaveLength(33);
  expect(state.notifications[0]?.message).toBe('youHaveActiveCall');
  const { _head, _tail } = state.getSnapshot().notificationsStack;
  expect([_tail, _head]).toEqual([state.notifications[0]?.id, state.notifications[32]?.id]);
});

test('a message that stands alone removes everything of its group', () => {
  const { notificator, state } = createNotificationsStore();
  notificator.devices.errors.cameraOrMicrophoneError.show();
  notificator.devices.notifications.selectedVideoSourceWasRemoved.show();
  notificator.devices.errors.notReadableErrorVideo.show();
  // The group is emptied before the new message is added, so the message doesn't remove itself,
  // and messages of other groups stay.
  expect(messages(state.notifications)).toEqual(['selectedVideoSourceWasRemoved', 'notReadableErrorVideo']);
});

test('a warning that comes again and again leaves room for the rest of the list', () => {
  const { notificator, state } = createNotificationsStore();
  notificator.call.errors.noAnswer.show();
  const { warningLowFpsBlurMode } = notificator.background.notifications;
  // The values differ each time, yet one entry remains. Kept apart, these would make 41 additions,
  // and 'noAnswer' would fall out of a stack of 33.
  for (let count = 0; count < 40; count += 1) warningLowFpsBlurMode.show({ fps: String(count), onClickYes: ignore });
  expect(messages(state.notifications)).toEqual(['noAnswer', 'warningLowFpsBlurMode']);
});

test('three prompts are shown at once, and the fourth when one of them is gone', () => {
  const { notificator, state } = createNotificationsStore();
  const { userRaisedHisHand } = notificator.displayWordRequestAlert.notifications;
  const [ann] = ['Ann', 'Bo', 'Cleo', 'Dan'].map((userName) => userRaisedHisHand.show({ userName, onClick: ignore }));
  // A function, so that each call reads the state anew.
  const names = () => state.shownByType['info-actions'].map(({ values }) => values?.userName);
  expect(names()).toEqual(['Ann', 'Bo', 'Cleo']);
  userRaisedHisHand.hideById(ann ?? '');
  // Dan appears without another `show`: he was in the stack all along, and the limit of three
  // applies to what is shown.
  expect(names()).toEqual(['Bo', 'Cleo', 'Dan']);
});

test('two hands that go up at once both get their id', async () => {
  const store = createNotificationsStore();
  const { show } = store.notificator.displayWordRequestAlert.notifications.userRaisedHisHand;
  // Both runs start before either has answered. The ids are compared in order, so each caller must
  // get the id of its own notification.
  const ids = await Promise.all(['Ann', 'Bo'].map((userName) => run(store, show, { userName, onClick: ignore })));
  expect(ids).toEqual(store.state.notifications.map(({ id }) => id));
});

test('the list has the newest first, without questions and without texts that are gone', () => {
  vi.useFakeTimers({ now: 1000 });
  // `as const` keeps the type as the literal 'info', which the stored form asks for, instead of
  // any string.
  const old = {
    id: 'old',
    type: 'info',
    message: 'textOfAnOldVersion',
    category: '',
    group: '',
    timestamp: 1,
  } as const;
  const initialState = {
    settings: { groups: {} },
    notificationsStack: { _stack: { old: { ...old, read: false } } },
  };
  const { notificator, state } = createNotificationsStore({ initialState });
  notificator.call.errors.noAnswer.show();
  notificator.call.errors.callIsEndedFromTheServerSide.show(); // in the same millisecond
  vi.setSystemTime(2000);
  notificator.conferences.notifications.settingsSaved.show();
  notificator.confirms.confirmHangUp.show().catch(ignore);
  // The two errors share the time 1000 and keep their order of addition, while 'settingsSaved'
  // from 2000 goes before them. The old text and the question are missing here but still count
  // among the five in the stack.
  expect(messages(state.listed)).toEqual(['settingsSaved', 'noAnswer', 'callIsEndedFromTheServerSide']);
  expect([state.countNotifications, state.notifications.length]).toEqual([3, 5]);
});

test('a pause withdraws prompts, hides the rest until the last one ends, and outdates what screens hold', async () => {
  const store = createNotificationsStore();
  const { notificator, state } = store;
  const shown: string[][] = [];
  // Records each state that a screen would see, so that the moment in between, with nothing shown,
  // can be checked afterwards.
  const stop = autorun(() => shown.push(messages(Object.values(state.shownByType).flat())));
  notificator.call.errors.noAnswer.show();
  const question = run(store, notificator.confirms.confirmHangUp.show);
  const [oldRow] = state.notifications;

  // Only the first pause begins a new generation and withdraws the question; the second just adds
  // its token.
  const pauses = [store.pause(), store.pause()];
  await expect(question).rejects.toThrow('action canceled');
  expect(() => notificator.call.errors.noAnswer.show()).toThrow(INACTIVE);
  pauses[0]?.resume();
  // The second call finds its token gone and changes nothing. If it counted, the store would run
  // again while the other pause still stands.
  pauses[0]?.resume();
  expect(state.phase).toBe('paused');
  pauses[1]?.resume();
  expect(state.phase).toBe('running');
  expect([shown.at(-2), shown.at(-1)]).toEqual([[], ['noAnswer']]);

  // This row was made before the pause and carries the old generation, so its `hide` does nothing
  // and the count stays 1. The row read afresh below belongs to the new generation and works.
  oldRow?.hide();
  expect(state.countShownNotifications).toBe(1);
  state.notifications[0]?.hide();
  expect(state.countShownNotifications).toBe(0);
  stop();
});

test('after its end the store refuses everything but can still be read', async () => {
  const store = createNotificationsStore();
  const { notificator, state, executableActions } = store;
  const phases: string[] = [];
  const stop = autorun(() => phases.push(state.phase));
  notificator.call.errors.noAnswer.show();
  notificator.chat.deactivate();

  store.suspend();
  // Suspension takes the message out of sight, but it can still be read in the list.
  expect([state.countShownNotifications, state.notifications.length]).toEqual([0, 1]);
  // An action reports the refusal through `onError`, whereas `pause` throws at once.
  await expect(new Promise((_, onError) => executableActions.hideAll.execute(undefined, { onError }))).rejects.toThrow(
    INACTIVE,
  );
  expect(() => store.pause()).toThrow(INACTIVE);

  store.destroy();
  // Destruction empties the rows. The snapshot comes from the copy taken just before, and the
  // switches keep their last values.
  expect(state.notifications).toEqual([]);
  expect(Object.values(state.getSnapshot().notificationsStack._stack)).toMatchObject([{ message: 'noAnswer' }]);
  expect([state.hasActiveGroup('GROUP_ERRORS_CHAT'), state.hasActiveGroup('GROUP_ERRORS_CALL')]).toEqual([false, true]);
  expect(phases).toEqual(['running', 'suspended', 'destroyed']);
  stop();
});

test('a click on a notification of the desktop counts no more after a pause', async () => {
  let click = ignore;
  // The promise stands for the notification on the desktop: it resolves when the user clicks, here
  // when the test calls `click`.
  const sendSystemNotify = () => new Promise<void>((resolve) => (click = resolve));
  const store = createNotificationsStore({ coreApi: { sendSystemNotify } });
  const onClickYes = vi.fn();
  store.notificator.chat.notifications.newMessageFromUser.show({ userName: 'Ann', onClickYes });
  // The store runs again at once, so checking the phase wouldn't be enough. The call remembered
  // its generation before it waited, and the pause has raised that by one.
  store.pause().resume();
  click();
  // Lets the pending promise callbacks run first; without it the check below would pass even if
  // the click still counted.
  await new Promise(setImmediate);
  expect(onClickYes).not.toHaveBeenCalled();
});

test('a command that is cancelled withdraws its question, and one of another store is refused', async () => {
  const store = createNotificationsStore();
  const { show } = store.notificator.uncontrolled.syncMicStateWithServer.confirmStartMicFromServer;
  const question = run(store, show);
  // The cancelled run owns the question it has shown, so the question leaves the stack along with
  // the caller's wait.
  store.actionFor(show).cancel();
  await expect(question).rejects.toThrow('action canceled');
  expect(store.state.notifications).toEqual([]);
  // Each store wraps the catalogue in functions of its own, so the same command of another store
  // is a different function.
  expect(() => createNotificationsStore().actionFor(show)).toThrow(
    new TypeError('Catalog command belongs to another Notifications Store'),
  );
});

test('the export has each listed notification with its text and time', async () => {
  vi.useFakeTimers({ now: Date.UTC(2024, 4, 6, 12) });
  const { notificator, executableActions } = createNotificationsStore();
  notificator.others.errors.fileNotSupported.show({ type: 'gif' });
  const language = {
    locale: 'en',
    // Puts the id and the values into the text, so the result shows what the export handed to the
    // formatter.
    formatMessage: ({ id }: { id: string }, values = {}) => id + JSON.stringify(values),
  };
  const exported = await new Promise<object>((onSuccess) => executableActions.export.execute(language, { onSuccess }));
  // `toMatchObject` leaves room for further columns, but the array must have exactly one entry.
  expect(Object.values(exported)).toMatchObject([
    {
      category: 'FILE_NOT_SUPPORTED',
      message: 'fileNotSupported{"type":"gif"}',
      time: expect.stringContaining('2024'),
    },
  ]);
});
