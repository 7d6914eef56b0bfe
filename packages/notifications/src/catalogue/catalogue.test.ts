/*
 * Checks what the catalogue puts into a real store: each test creates its own store, shows or
 * switches entries through `notificator`, then reads the result from `state`. No state is carried
 * from one test to the next. Most of the single entries are covered by a table of cases, while the
 * later tests follow paths through several parts, such as a desktop click that comes back to the
 * caller or a switch that turns whole branches over. One test is about types alone and proves
 * nothing at run time.
 */
import { expect, test, vi } from 'vitest';

import { createNotificationsStore } from '../store/createNotificationsStore';
import type { Notificator } from './commands';
import type { StoreNotificator } from './notificator';

const ignore = () => {};

test.each<[title: string, show: (notificator: StoreNotificator) => unknown, expected: object]>([
  [
    'an entry with the category of another name',
    ({ conferences }) => conferences.errors.failedToSaveChanges.show(),
    { type: 'error', category: 'FAILED_TO_CREATE_CONFERENCE', message: 'failedToSaveChanges', autoHide: false },
  ],
  [
    'an error that hides by itself',
    ({ extensionOfTheConference }) => extensionOfTheConference.errors.failedToExtendMeeting.show(),
    { type: 'error', message: 'failedToExtendConference', autoHide: true },
  ],
  [
    'a cause that has its own text',
    ({ call }) => call.errors.disconnectCause.show({ key: 'MODERATOR_LEFT' }),
    { category: 'DISCONNECT_CAUSE', message: 'theModeratorHasLeftTheConference' },
  ],
  [
    'a cause that nobody knows',
    ({ call }) => call.errors.disconnectCause.show({ key: 'constructor' }),
    { category: 'DISCONNECT_CAUSE', message: 'callIsEndedFromTheServerSide' },
  ],
  [
    'a device without a label',
    ({ devices }) => devices.notifications.selectedVideoSourceWasRemoved.show({}),
    { type: 'info', values: { deviceLabel: '' } },
  ],
  [
    'no device',
    ({ devices }) => devices.notifications.selectedVideoSourceWasRemoved.show(),
    { type: 'info', values: undefined },
  ],
  [
    'the name of a failed capture',
    ({ devices }) => devices.errors.requestedDeviceNotFound.show({ name: 'AbortError' }),
    { message: 'requestedDeviceNotFound', values: { name: 'AbortError' } },
  ],
  [
    'what a failed request gave, as text',
    ({ connection }) =>
      connection.errors.connectServerFailed.show(
        Object.assign(new Error('No route'), { cause: new Error('Timeout'), code: { status: 503 } }),
      ),
    { values: { message: 'No route', cause: 'Timeout', code: '{"status":503}' } },
  ],
  [
    'a reason that has its own text',
    ({ contacts }) => contacts.errors.contactsError.show({ message: { id: 'serverUnavailable' } }),
    { message: 'contactsError', values: { messageTextId: 'serverUnavailable' } },
  ],
  [
    'a chat message, which is never a toast',
    ({ chat }) => chat.notifications.newMessages.show({ messageCount: 3, onClickYes: ignore }),
    { shown: false, values: { messageCount: '3' } },
  ],
])('%s', (_title, show, expected) => {
  const { notificator, state } = createNotificationsStore();
  show(notificator);
  // The array has one element, so a case also fails if showing adds a second notification.
  // `objectContaining` compares just the fields that the case names.
  expect(state.notifications).toEqual([expect.objectContaining(expected)]);
});

test('a path, or parameters, that the catalogue does not have fail to compile', () => {
  const uses = ({ call, uncontrolled, releaseNotes, confirms }: Notificator) => [
    // @ts-expect-error: no such entry
    call.errors.noAnswers,
    // @ts-expect-error: this branch has only errors
    call.notifications,
    // @ts-expect-error: nobody switches these questions off
    uncontrolled.serverCertificate.deactivate,
    // @ts-expect-error: a switch shows nothing
    releaseNotes.autoOpenWindows.releaseNotes.show,
    // @ts-expect-error: the text needs a value
    () => confirms.confirmStartOutgoingCall.show(),
  ];
  expect(uses).toBeTypeOf('function');
});

test('the desktop shows a message too while its category is on, and a click there reaches the caller', async () => {
  let click = ignore;
  // The promise stays open until the test calls `click`, which stands for the user's click on the
  // desktop message. The executor runs at once, so `click` is already set when `show` returns.
  const sendSystemNotify = vi.fn(() => new Promise<void>((resolve) => (click = resolve)));
  const { notificator, state } = createNotificationsStore({ coreApi: { sendSystemNotify } });
  const { connectionLost } = notificator.connection.notifications;
  const onClick = vi.fn();

  connectionLost.show({ onClick });
  expect(sendSystemNotify).toHaveBeenCalledExactlyOnceWith({ id: 'noConnectionToServer' }, { error: false });
  expect(onClick).not.toHaveBeenCalled();
  click();
  // Resolving the promise runs its followers later, not inside `click()`, so the call is polled
  // for instead of being expected at once.
  await expect.poll(() => onClick.mock.calls.length).toBe(1);

  connectionLost.deactivate();
  connectionLost.show({ onClick });
  expect(sendSystemNotify).toHaveBeenCalledOnce();
  // The newest comes first: the message shown after `deactivate` is still listed, but with `shown:
  // false`, and the earlier one stays visible.
  expect(state.listed.map(({ shown }) => shown)).toEqual([false, true]);
});

test('a prompt runs what its caller gave and hides itself only where that is the answer', () => {
  const { notificator, state } = createNotificationsStore();
  const onClick = vi.fn();
  notificator.background.notifications.warningLowFpsBlurMode.show({ fps: '7', onClickYes: onClick });
  notificator.displayWordRequestAlert.notifications.userRaisedHisHand.show({ userName: 'Ann', onClick });
  // Both first buttons are pressed. The low frame rate prompt has `isHiding` and disappears, while
  // the raised hand stays, which the last expectation reads from the state again.
  for (const { actions } of state.shownByType['info-actions']) actions[0]?.invoke();
  expect(onClick).toHaveBeenCalledTimes(2);
  expect(state.shownByType['info-actions'].map(({ message }) => message)).toEqual(['userRaisedHisHand']);
});

test('branches switch their groups, but never good news and the questions that must be asked', () => {
  const { notificator, state } = createNotificationsStore();
  notificator.participants.deactivate();
  expect(notificator.participants.hasActive()).toBe(false);
  expect(notificator.participants.success.hasActive()).toBe(true);

  notificator.deactivateAll();
  // The groups come in the order of the catalogue, so moving a branch there changes this list too.
  expect(state.groups.filter(({ active }) => active).map(({ id }) => id)).toEqual([
    'GROUP_SUCCESS_PARTICIPANTS',
    'GROUP_SYNC_CAM_STATE_WITH_SERVER',
    'GROUP_SYNC_MIC_STATE_WITH_SERVER',
    'GROUP_PWA',
    'GROUP_SERVER_CERTIFICATE',
    'GROUP_SUCCESS_EXTENSION_OF_THE_CONFERENCE',
  ]);
});

test('the switch of a whole list turns each of its groups over', () => {
  const { notificator } = createNotificationsStore();
  const { errors, notifications } = notificator.settings;
  const isOn = (wanted: string) => errors.items.find(({ name }) => name === wanted)?.hasActive();
  notificator.chat.errors.deactivate();
  expect([isOn('call'), isOn('chat')]).toEqual([true, false]);
  // Toggling inverts each group by itself instead of setting all to one value: `call` goes from on
  // to off, `chat` from off to on.
  errors.toggle();
  expect([isOn('call'), isOn('chat')]).toEqual([false, true]);
  expect(notifications.hasActive()).toBe(true);
});
