import { FakePlatform } from '@pelora/desktop/fake';
import { deferred } from '@pelora/utils';
import { beforeEach, expect, test, vi } from 'vitest';

import { defineSendCallUrlToClient } from './callLinks';
import { DeepLinkOrchestrator, SECRET_DEEP_LINK_EVENT } from './DeepLinkOrchestrator';
import { defineIncomingLinks, maybeSendUrlToClient } from './incomingLinks';
import type { SecretCallbackData } from './links';

/** A running client whose page is not ready yet. */
function createClient() {
  const platform = new FakePlatform();
  const window = platform.createWindow({ title: '', width: 1, height: 1, page: {} });
  const ready = deferred();
  const lines: string[] = [];
  const secrets: SecretCallbackData[] = [];
  const deepLinkOrchestrator = new DeepLinkOrchestrator();
  deepLinkOrchestrator.on(SECRET_DEEP_LINK_EVENT, (data) => secrets.push(data));
  const showWindow = vi.fn(async () => window.show());
  const shared = {
    protocol: 'pelora',
    deepLinkOrchestrator,
    checkReadyToInteract: () => ready.promise,
    mainWindow: { getWindowTools: async () => ({ window, windowActionsManager: { showWindow } }) },
    log: { info: (line: string) => void lines.push(line) },
  };
  const state = { isExitStarted: false };
  defineSendCallUrlToClient(shared);
  defineIncomingLinks({
    ...shared,
    application: platform.application,
    isExitStarted: () => state.isExitStarted,
  });
  const settle = () => new Promise((resolve) => setImmediate(resolve));
  return {
    platform,
    lines,
    secrets,
    state,
    showWindow,
    settle,
    startAgain: (...argv: string[]) => platform.application.emit('second-instance', ['client', ...argv]),
    startFirst: (argv: string[], isSubsequentLaunch: boolean) =>
      maybeSendUrlToClient({ ...shared, argv, isSubsequentLaunch, clipboard: platform.clipboard }),
    async becomeReady() {
      ready.resolve();
      await settle();
    },
    getCalls: () => window.page.sent.map(({ channel, values }) => [channel, ...values]),
  };
}

let client: ReturnType<typeof createClient>;
beforeEach(() => {
  client = createClient();
});

test.each([
  ['pelora://7@server/', '7@server'],
  ['pelora://server/#7', 'server#7'],
  ['pelora://a//', 'a/'],
  ['pelora://AUTH?code=c', 'AUTH?code=c'],
  ['pelora://https://server/path', 'https://server/path'],
  ['pelora://0.0.11.185', '3001'],
  ['pelora://0.255.255.255/?pin=1', '16777215/?pin=1'],
  ['pelora://7@10.0.11.185', '7@10.0.11.185'],
  ['pelora://https://server/?to=pelora://auth', 'https://server/?to=pelora://auth'],
])('%s is a call', async (link, url) => {
  client.startAgain('--quiet', link, 'pelora://second');
  await client.becomeReady();
  expect([client.getCalls(), client.secrets]).toEqual([[['open-url', url]], []]);
});

test.each([
  ['pelora://auth?code=a%2Fb&state=s', { code: 'a/b', state: 's' }],
  ['pelora://auth/?code=c&iss=https://provider&origin=https://server/', { code: 'c', origin: 'https://server/' }],
  ['pelora:///auth?code=c', { code: 'c' }],
])('%s answers a sign-in', async (link, data) => {
  client.startAgain(link);
  await client.becomeReady();
  expect([client.getCalls(), client.secrets]).toEqual([[], [data]]);
});

test('links wait for the page and keep their order', async () => {
  client.startAgain('pelora://1');
  const prevent = vi.fn();
  client.platform.application.emit('open-url', { prevent }, 'pelora://2');
  client.startAgain('pelora://');
  await client.settle();
  expect([client.getCalls(), prevent.mock.calls]).toEqual([[], [[]]]);
  await client.becomeReady();
  expect(client.getCalls()).toEqual([
    ['open-url', '1'],
    ['open-url', '2'],
  ]);
});

test('the log shows neither PIN nor code', async () => {
  client.startAgain('pelora://7@server#1234', 'pelora:7@server#1234', 'pelora://x?conference=7&pin=MTIzNA==');
  client.startAgain('pelora://auth?state=s&code=secret');
  await client.becomeReady();
  expect(client.lines).toEqual([
    'second instance open-url# ["client","pelora://7@server#***","pelora:7@server#***","pelora://x?conference=7&pin=***"]',
    'second instance open-url# ["client","pelora://auth?state=s&code=***"]',
    'open-url: "7@server#***"',
  ]);
  expect(client.getCalls()).toEqual([['open-url', '7@server#1234']]);
});

test('a desktop that refuses the focus loses no link, one that shows no window does', async () => {
  await client.becomeReady();
  client.showWindow.mockRejectedValueOnce(new Error('hidden'));
  client.startAgain('pelora://1#2');
  await client.settle();
  expect(client.getCalls()).toEqual([]);
  expect(client.lines.at(-1)).toBe('failed to show window: ["client","pelora://1#***"]');

  client.platform.window.show();
  client.showWindow.mockRejectedValueOnce(new Error('no focus'));
  client.startAgain('pelora://1');
  await client.settle();
  expect(client.getCalls()).toEqual([['open-url', '1']]);
});

test('a client about to end takes no links', async () => {
  client.state.isExitStarted = true;
  client.startAgain('pelora://1');
  client.platform.application.emit('open-url', { prevent: () => {} }, 'pelora://2');
  await client.becomeReady();
  expect([client.getCalls(), client.showWindow.mock.calls]).toEqual([[], []]);
});

test.each([
  ['the command line wins', ['pelora://1'], false, ['1']],
  ['the clipboard counts at the very first start', [], false, ['clip']],
  ['and never again', [], true, []],
  ['an empty link reaches the page', ['pelora://'], true, ['']],
])('first start: %s', async (_name, argv, isSubsequentLaunch, expected) => {
  client.platform.clipboardText = 'pelora://clip';
  const sent = client.startFirst(argv, isSubsequentLaunch);
  await client.becomeReady();
  await sent;
  expect(client.getCalls()).toEqual(expected.map((url) => ['open-url', url]));
});
