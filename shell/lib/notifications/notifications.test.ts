/*
 * Tests notifications, permissions and the window's place above others against a fake platform.
 * The open function gives a window with the sender that stands for its main frame, and
 * openNotifying adds the notification handlers and a way to ask as the page does. An answer stays
 * pending until its notification is clicked or goes, so the tests emit those events themselves
 * before they await it. The permission tests call the handlers that the session has received.
 */
import type { PermissionDetails } from '@pelora/desktop';
import { FakePlatform } from '@pelora/desktop/fake';
import { format } from '@pelora/translations';
import { expect, test, vi } from 'vitest';

import { createTrustedIpc } from '../createTrustedIpc';
import { defineSetAlwaysOnTop } from './defineSetAlwaysOnTop';
import { defineSetPermissions } from './defineSetPermissions';
import { defineSystemNotify } from './resolveShowNotify';

const START_URL = 'https://client.example/index.html';

function open() {
  const platform = new FakePlatform();
  const window = platform.createWindow({ title: '', width: 1, height: 1, page: {} });
  return { platform, window, own: { page: window.page, isMainFrame: true } };
}

function openNotifying() {
  const { platform, window, own } = open();
  defineSystemNotify({
    platform,
    window,
    ipc: createTrustedIpc(platform.messages, window, { warn: expect.unreachable }),
    osInfo: { isMac: false },
    icon: '/icon.png',
    // The id itself serves as the pattern, so '{name} calls' with the name Ada gives 'Ada calls',
    // and texts can be checked without a catalogue.
    formatMessage: ({ id }, values) => format(id, values),
    windowActionsManager: {
      async showWindow() {
        window.show();
        window.focus();
      },
    },
  });
  const notify = (...values: unknown[]) => platform.messages.request(own, 'show-system-notify', ...values);
  return { platform, window, own, notify };
}

test.each(['hidden', 'covered'])('a click on a notification raises a %s window and answers the page', async (place) => {
  const { platform, window, notify } = openNotifying();
  if (place === 'covered') window.show();
  const answer = notify({ id: '{name} calls' }, { values: { name: 'Ada' } });
  // Read without awaiting the answer, which would not settle before the click below.
  const [notification] = platform.notifications;
  expect(notification?.options).toEqual({ title: 'Client', body: 'Ada calls', buttonText: 'open', icon: '/icon.png' });
  notification?.emit('click');
  // A close after the click must change nothing: the promise is already resolved and the listeners
  // are gone.
  notification?.emit('close');
  await expect(answer).resolves.toBeUndefined();
  expect([window.isFocused(), notification?.hasListeners('click')]).toEqual([true, false]);
});

test('a notification that nobody clicks fails, and so does one that nobody needs', async () => {
  const { platform, window, notify } = openNotifying();
  const answers = [notify({ id: 'a' }), notify({ id: 'b' })];
  platform.notifications[0]?.emit('close');
  platform.notifications[1]?.emit('failed', new Error('no service'));
  // A failure reaches the page with the same message as a close. The 'no service' of the event is
  // not passed on.
  for (const answer of answers) await expect(answer).rejects.toThrow('Notification has closed');
  // A bare string has no id, so it is refused as a text, and below as a button.
  await expect(notify('text')).rejects.toThrow('text is unknown');
  await expect(notify({ id: 'c' }, { button: 'text' })).rejects.toThrow('text is unknown');
  window.show();
  window.focus();
  await expect(notify({ id: 'c' })).rejects.toThrow('System notification has not shown: window is focused');
  // Only the first two requests got as far as a notification. The three refused ones created none.
  expect(platform.notifications).toHaveLength(2);
});

test('the button says what a click does', () => {
  const { platform, notify } = openNotifying();
  // Nobody clicks these two, and they stay in the module's collection after this test. The
  // withdrawal of 'a' in the next test closes them as well, and the empty catch keeps their
  // rejections from going unhandled.
  for (const options of [{}, { button: { id: 'call' } }]) notify({ id: 'a' }, options).catch(() => {});
  expect(platform.notifications.map(({ options }) => options.buttonText)).toEqual(['open', 'call']);
});

test('a notification goes when its message is withdrawn, and no other does', async () => {
  const { platform, own, notify } = openNotifying();
  const answers = [notify({ id: 'a' }), notify({ id: 'b' })];
  platform.messages.receive(own, 'withdraw-system-notify', 'a');
  await expect(answers[0]).rejects.toThrow('Notification has closed');
  // The notification for 'b' stays on the screen, and its answer stays pending.
  expect(platform.notifications.map(({ isShown }) => isShown)).toEqual([false, true]);
});

const file = { path: '/home/user/a.txt', isDirectory: false, kind: 'writable' as const };

// Each row changes some of the default details and names the verdict of both handlers. They differ
// on purpose: a headset passes only as a check, a screen only as a request. A file passes as a
// request from the page, but as a check only without one.
test.each<[string, Partial<PermissionDetails>, { check: boolean; request: boolean }]>([
  ['a camera', { permission: 'media' }, { check: true, request: true }],
  ['a headset', { permission: 'hid' }, { check: true, request: false }],
  ['a screen', { permission: 'display-capture' }, { check: false, request: true }],
  ['the place', { permission: 'geolocation' }, { check: false, request: false }],
  ['a camera in a frame', { permission: 'media', isMainFrame: false }, { check: false, request: false }],
  [
    'a camera elsewhere',
    { permission: 'media', requestingUrl: 'https://x.example/' },
    { check: false, request: false },
  ],
  ['a file', { permission: 'fileSystem', fileAccess: file }, { check: false, request: true }],
  [
    'a file, asked without a page',
    { permission: 'fileSystem', fileAccess: file, page: undefined },
    { check: true, request: false },
  ],
  [
    'a folder',
    { permission: 'fileSystem', fileAccess: { ...file, isDirectory: true } },
    { check: false, request: false },
  ],
])('the page asks for %s', async (_name, asked, { check, request }) => {
  const { window } = open();
  // File access depends on the address the page is at, so it has to be loaded before the handlers
  // are asked.
  await window.page.load(START_URL);
  const warn = vi.fn();
  const remove = defineSetPermissions({ window, startUrl: START_URL, log: { warn } });
  // The row is spread last, so that an explicit undefined, as for the page, replaces the default.
  const details = {
    permission: '',
    page: window.page,
    isMainFrame: true,
    requestingUrl: START_URL,
    requestingOrigin: 'https://client.example',
    ...asked,
  };
  const handlers = window.page.session.permissionHandlers;
  expect({ check: handlers?.check(details), request: handlers?.request(details) }).toEqual({ check, request });
  // Every refusal leaves exactly one warning, and a grant leaves none. The check is asked first,
  // so its warning comes first.
  const refusals = [
    ...(check ? [] : [`blocked permission check: ${details.permission}`]),
    ...(request ? [] : [`blocked permission request: ${details.permission}`]),
  ];
  expect(warn.mock.calls.flat()).toEqual(refusals);
  remove();
  expect(window.page.session.permissionHandlers).toBeUndefined();
});

test('devices are for the own page', () => {
  const { window } = open();
  defineSetPermissions({ window, startUrl: START_URL, log: { warn: () => {} } });
  const ask = (requestingOrigin: string) => window.page.session.permissionHandlers?.device({ requestingOrigin });
  // The second origin merely begins like the right one, so comparing prefixes would let it
  // through. The third is what a page with an opaque origin reports.
  expect([ask('https://client.example'), ask('https://client.example.org'), ask('null')]).toEqual([true, false, false]);
});

test('only the page puts its window above the others', () => {
  const { platform, window, own } = open();
  const remove = defineSetAlwaysOnTop({ platform, window });
  // Neither a frame inside the page nor a value other than a boolean may reach the window.
  platform.messages.receive({ ...own, isMainFrame: false }, 'set-always-on-top', true);
  platform.messages.receive(own, 'set-always-on-top', 'yes');
  expect(platform.callsOf('window.setAlwaysOnTop')).toEqual([]);
  platform.messages.receive(own, 'set-always-on-top', true);
  remove();
  // After the removal the false below must not arrive, so the one recorded call is the true from
  // before.
  platform.messages.receive(own, 'set-always-on-top', false);
  expect(platform.callsOf('window.setAlwaysOnTop')).toEqual([[true]]);
});
