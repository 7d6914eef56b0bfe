/*
 * Runs createApp on a fake platform and checks the client's life from its start to its end, by
 * what the page is sent, what the log holds and which platform calls were made. A test starts one
 * or more clients, speaks as their page or as the system, lets the promises settle and then looks.
 * Clients of one test share a temporary folder, so a later start finds what an earlier one stored.
 * They are also kept in a list, by which they are ended after the test, before the folder goes.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { LoadError } from '@pelora/desktop';
import { FakePlatform, type FakePlatformOptions } from '@pelora/desktop/fake';
import type { BridgeStartData } from '@pelora/shell-bridge';
import { deferred } from '@pelora/utils';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { resolveOsInfo } from '../utils/osInfo';
import { createStartMarks } from '../utils/startMarks';
import { ConfirmedCertificates } from './certificates';
import { type AppParameters, createApp } from './createApp';
import { resolveGetLog } from './getLog';

const START_URL = 'https://client.example/index.html';

let folder: string;
/**
 * Filled by each start and emptied by splice after each test, so that no client is ended twice or
 * outlives its test.
 */
const platforms: FakePlatform[] = [];
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'app-'));
});
afterEach(() => {
  // A test may have left the clock faked, which would also hold for the next one.
  vi.useRealTimers();
  // Stops what looks at the computer again and again.
  for (const platform of platforms.splice(0)) platform.application.exit(0);
  // Only after the clients have ended, as this is their data folder.
  rmSync(folder, { recursive: true });
});

/**
 * createApp returns nothing to wait for while its launch goes on in promises and dynamic imports.
 * This waits until the imports under way have loaded, and pending promise callbacks run meanwhile.
 */
const settle = () => vi.dynamicImportSettled();

interface Options extends FakePlatformOptions {
  system?: NodeJS.Platform;
  parameters?: Partial<AppParameters>;
}

/**
 * Takes out what is meant for createApp and hands the rest to the fake platform. In both places
 * the given values are spread last and so replace the defaults.
 */
function start({ system = 'linux', parameters, ...options }: Options = {}) {
  const platform = new FakePlatform({ userDataFolder: folder, logsFolder: folder, ...options });
  platforms.push(platform);
  const lines: string[] = [];
  // A line is kept with its level in front, as in "info: 1.0.0, stats ok", so tests can check
  // level, version and text at once.
  const getLog = resolveGetLog('1.0.0', { write: (level, text) => lines.push(`${level}: ${text}`) });
  const onFirstScreen = vi.fn();
  createApp({
    platform,
    osInfo: resolveOsInfo({ platform: system, release: '10.0', description: '' }),
    getLog,
    mark: createStartMarks(getLog(), 0, () => 5),
    version: '1.0.0',
    title: 'Client',
    argv: ['client'],
    protocol: 'pelora',
    startUrl: START_URL,
    userAgent: 'Client',
    bridge: { path: 'bridge.js', source: '' },
    readBridgeStartData: () => Promise.resolve({ version: '1.0.0' }),
    confirmedCertificates: new ConfirmedCertificates(),
    iconFolder: 'icons',
    onFirstScreen,
    ...parameters,
  });
  return {
    platform,
    lines,
    onFirstScreen,
    /** What the page says, by the words of its bridge. */
    say: (channel: string, ...values: unknown[]) =>
      platform.messages.receive({ page: platform.window.page, isMainFrame: true }, channel, ...values),
    /** What the page heard of these channels. */
    heard: (...channels: string[]) =>
      platform.window.page.sent.filter(({ channel }) => channels.includes(channel)).map(({ channel }) => channel),
  };
}

/** A client whose window is on the screen, and whose page answers when it is asked to close. */
async function startReady(options?: Options) {
  const client = start(options);
  // The window is made only after the start data has come, so there is nothing to send
  // ready-to-show to before this.
  await settle();
  client.platform.window.emit('ready-to-show');
  // Without this message a close or a quit goes ahead at once, and the tests of the page's answer
  // would have nothing to look at.
  client.say('page-answers-closing', true);
  return client;
}

test('the window appears once its page has painted, and the first screen is reported', async () => {
  const { platform, lines, onFirstScreen } = start();
  await settle();
  const { window } = platform;
  window.page.onRun = () => ({ pageStarted: 10, firstPaint: 20, firstScreen: 30 });
  expect([window.isVisible(), window.page.getUrl()]).toEqual([false, START_URL]);
  window.emit('ready-to-show');
  await settle();
  expect([window.isVisible(), onFirstScreen.mock.calls.length]).toEqual([true, 1]);
  // The 30 is the firstScreen value that the page returned, not the 5 of the function given to
  // createStartMarks.
  expect(lines).toContain('info: 1.0.0, start mark "first screen" at 30 ms');
});

test('the window waits for the start data of its page, unless the client ends before', async () => {
  const data = deferred<BridgeStartData>();
  const readBridgeStartData = () => data.promise;
  // Both clients wait for the same promise, so the only difference between them is that one quits
  // before it resolves.
  const [{ platform }, ended] = [
    start({ parameters: { readBridgeStartData } }),
    start({ parameters: { readBridgeStartData } }),
  ];
  await settle();
  expect(platform.windows).toEqual([]);
  // The quit event sets hasEnded in createApp. The launch looks at it once the data has come and
  // opens no window.
  ended.platform.application.quit();
  data.resolve({ passwordStoreKey: 'secret' });
  await settle();
  expect([platform.windows.length, ended.platform.windows.length]).toEqual([1, 0]);
  const { page } = platform.window;
  // The data is passed as a function, and isWindows7 has been added to what readBridgeStartData
  // gave.
  expect(page.options.bridge?.startData?.()).toEqual({ passwordStoreKey: 'secret', isWindows7: false });
});

test('a small display gets a window that fits', async () => {
  const workArea = { x: 0, y: 0, width: 1280, height: 670 };
  const { platform } = start({ displays: [{ bounds: workArea, workArea }] });
  await settle();
  // With enough room the window is 1410 by 850, as the next test shows. Here both sides are cut to
  // the work area, and the minimum width is no larger than the 1280 that there are.
  expect(platform.window.options).toMatchObject({ width: 1280, height: 670, minWidth: 1280 });
});

test('a window that has been made small for the smaller display, or for a panel, is so again at the next start', async () => {
  const displays = [
    { x: 0, y: 0, width: 1920, height: 1040 },
    { x: 1920, y: 0, width: 1366, height: 728 },
  ].map((workArea) => ({ bounds: workArea, workArea }));
  const { platform } = start({ displays });
  await settle();
  expect(platform.window.options).toMatchObject({ width: 1410, height: 850 });
  // The full width of the second display, but 50 less than its height of 728, as if a panel took
  // that strip.
  const small = { x: 1920, y: 0, width: 1366, height: 678 };
  platform.window.setBounds(small);
  // The first client is still running, so its bounds must have been stored when they changed and
  // not only at its end.
  const next = start({ displays });
  await settle();
  expect(next.platform.window.options).toMatchObject(small);
  // A minimum above the stored size would make the window grow again. One that is missing counts
  // as Infinity and fails the check.
  const { minWidth = Infinity, minHeight = Infinity } = next.platform.window.options;
  expect([minWidth <= small.width, minHeight <= small.height]).toEqual([true, true]);
});

test('only what its user does takes the window to the front by all means', async () => {
  const { platform, say } = await startReady();
  const { window } = platform;
  // The order matters, as the wishes below are compared by position: the first two come from the
  // page alone, the last three from the user.
  const waysIn = [
    () => say('show-window'),
    () => say('call-status', { isCallActive: false }),
    () => say('show-window', { isByUser: true }),
    () => platform.trays[0]?.emit('click'),
    () => platform.application.emit('second-instance', ['client']),
  ];
  for (const comeIn of waysIn) {
    // Each way in has to find a window without focus, or there might be nothing to bring to the
    // front.
    window.blur();
    comeIn();
    await settle();
  }
  const wishes = platform.callsOf('window.focus').map(([options]) => options);
  // The match is exact: five ways in, five calls. Opening the window in startReady must therefore
  // add none.
  expect(wishes).toEqual([false, false, true, true, true].map((isByUser) => ({ isByUser })));
});

test('a page hears that its window comes, a while after it has shared another source', async () => {
  const { platform, say } = await startReady();
  const { window } = platform;
  const listWarnings = () => platform.callsOf('page.send').filter(([channel]) => channel === 'comes-by-itself');
  const countShown = () => platform.callsOf('window.focus').length;
  // Counted from here, so that a focus call during the start would not be taken for the one
  // awaited.
  const shownBefore = countShown();
  say('source-changed');
  window.blur();
  // The delay runs on the real clock, so the count is asked for again and again until it has gone
  // up by one.
  await expect.poll(countShown).toBe(shownBefore + 1);
  expect(listWarnings()).toHaveLength(1);
});

test('a client that the system started stays in the background until somebody wants it', async () => {
  const { platform } = await startReady({ parameters: { argv: ['client', '--hidden'] } });
  const { window } = platform;
  // startReady has already sent ready-to-show, which would show the window of a normal start. With
  // --hidden it stays out of sight, and the page is told by the query of its address.
  expect([window.isVisible(), window.page.getUrl()]).toEqual([false, `${START_URL}?isRunnedAuto=1`]);
  platform.trays[0]?.emit('click');
  expect(window.isFocused()).toBe(true);
});

test('a second start ends without a window, and hands its link to the first one', async () => {
  const readBridgeStartData = vi.fn(() => Promise.resolve({}));
  // Without the lock createApp quits and returns before it reads the start data, so neither a
  // window nor a key can come of it.
  const second = start({ isFirstInstance: false, parameters: { readBridgeStartData } });
  await settle();
  expect([second.platform.windows.length, second.platform.application.hasEnded]).toEqual([0, true]);
  // Two that make a first key to the passwords at once would leave the page with the wrong one.
  expect(readBridgeStartData).not.toHaveBeenCalled();

  const { platform, say, heard } = await startReady();
  platform.window.minimize();
  // The two fake platforms know nothing of each other. The event plays the part of the system,
  // which gives the first client the command line of the second.
  platform.application.emit('second-instance', ['client', 'pelora://7001']);
  await settle();
  expect([platform.window.isMinimized(), platform.window.isFocused(), heard('open-url')]).toEqual([false, true, []]);
  // Being ready counts only under the name of the main window, so the link for 7001 is still held
  // back after this.
  say('ready-to-interact', 'anotherWindow');
  await settle();
  expect(heard('open-url')).toEqual([]);
  say('ready-to-interact', 'mainWindow');
  await settle();
  expect(heard('open-url')).toEqual(['open-url']);

  // The link has to find the page that comes back.
  platform.window.page.emit('process-gone', { reason: 'crashed' });
  // The crash has reset the page's readiness through onPageCrashed. The link for 7002 is kept, so
  // the count stays at one until the page reports again and then becomes two.
  platform.application.emit('second-instance', ['client', 'pelora://7002']);
  await settle();
  expect(heard('open-url')).toEqual(['open-url']);
  say('ready-to-interact', 'mainWindow');
  await settle();
  expect(heard('open-url')).toEqual(['open-url', 'open-url']);

  // So has one that comes while the page stands still and is about to be given up.
  const { page } = platform.window;
  // Keeps a script in the page unanswered, so that the crash comes while the link for 7003 is on
  // its way. The rejection that follows must not lose the link: the count stays at two and becomes
  // three once the page is ready again.
  const answer = deferred();
  page.onRun = () => answer.promise;
  platform.application.emit('second-instance', ['client', 'pelora://7003']);
  await settle();
  page.emit('process-gone', { reason: 'crashed' });
  answer.reject(new Error('The page is gone'));
  await settle();
  expect(heard('open-url')).toHaveLength(2);
  say('ready-to-interact', 'mainWindow');
  await settle();
  expect(heard('open-url')).toHaveLength(3);
});

test('the page decides whether the close hides the window', async () => {
  const { platform, say, heard } = await startReady();
  // The close is held back and turned into a question. Only the page's hide-to-tray takes the
  // window off the screen, and the client lives on.
  platform.window.close();
  expect([platform.window.isVisible(), heard('closing-window')]).toEqual([true, ['closing-window']]);
  say('hide-to-tray');
  expect([platform.window.isVisible(), platform.application.hasEnded]).toEqual([false, false]);
  platform.trays[0]?.emit('click');
  expect(platform.window.isVisible()).toBe(true);
});

test('where a window can only be minimised, closing it once more asks to quit, but a double click does not', async () => {
  const { platform, heard } = await startReady({ capabilities: { hiddenWindows: false } });
  // Only performance is faked, as the time between two closes is read from it. Promises and timers
  // go on as usual.
  vi.useFakeTimers({ toFake: ['performance'] });
  platform.window.close();
  platform.window.minimize();
  // No time has passed on the faked clock, as in a double click, so the page hears closing-window
  // a second time. The same close 2000 ms later asks to quit.
  platform.window.close();
  expect(heard('closing-window', 'quit-app-requested')).toEqual(['closing-window', 'closing-window']);
  vi.advanceTimersByTime(2000);
  platform.window.close();
  expect(heard('quit-app-requested')).toEqual(['quit-app-requested']);
});

test('the page cleans up before its window goes', async () => {
  const { platform, say, heard } = await startReady();
  const { application, window } = platform;
  application.quit();
  expect([heard('quit-app-requested'), window.isDestroyed()]).toEqual([['quit-app-requested'], false]);

  // From here on the page keeps its window from being destroyed, so quit-app can only hide it.
  window.isHeldByPage = true;
  say('quit-app');
  expect([window.isVisible(), window.isDestroyed()]).toEqual([false, false]);
  // With the exit under way, a further start must not bring the hidden window back, not even with
  // a link.
  application.emit('second-instance', ['client', 'pelora://7001']);
  await settle();
  expect(window.isVisible()).toBe(false);

  window.isHeldByPage = false;
  say('session-cleanup-complete');
  await settle();
  // The client ends by way of its closed window. An entry for application.exit would mean that it
  // had been forced.
  expect([window.isDestroyed(), application.hasEnded, platform.callsOf('application.exit')]).toEqual([true, true, []]);
});

test('at the end of the session the page cleans up without a question', async () => {
  const { platform, say, heard } = await startReady();
  const { application, window } = platform;
  window.isHeldByPage = true;
  application.emit('session-end');
  // The system is ending the session, so neither question is sent, yet the window stays until the
  // page has reported its clean-up.
  expect([heard('quit-app-requested', 'closing-window'), window.isDestroyed()]).toEqual([[], false]);
  window.isHeldByPage = false;
  say('session-cleanup-complete');
  await settle();
  expect(application.hasEnded).toBe(true);
});

test('a page that never finishes its clean-up is not waited for longer than 20 s', async () => {
  const { platform, say, lines } = await startReady();
  // Faked once the client is up and before quit-app starts the countdown, which then runs on this
  // clock.
  vi.useFakeTimers();
  platform.window.isHeldByPage = true;
  say('quit-app');
  vi.advanceTimersByTime(15_000);
  // Asking again must not start the countdown anew. 15,000 and 4,999 ms make 19,999, when the
  // client still runs, and one more ms forces the exit. A fresh countdown would have lasted until
  // 35,000.
  say('quit-app');
  vi.advanceTimersByTime(4999);
  expect(platform.application.hasEnded).toBe(false);
  vi.advanceTimersByTime(1);
  expect(platform.callsOf('application.exit')).toEqual([[0]]);
  expect(lines.at(-1)).toContain('forcing application exit after 20000 ms');
});

test.each([
  ['has not come so far', () => {}],
  [
    'has crashed',
    ({ platform, say }: ReturnType<typeof start>) => {
      say('page-answers-closing', true);
      platform.window.page.emit('process-gone', { reason: 'crashed' });
    },
  ],
  [
    'no longer listens',
    ({ say }: ReturnType<typeof start>) => {
      say('page-answers-closing', true);
      say('page-answers-closing', false);
    },
  ],
  [
    'is loaded anew',
    ({ platform, say }: ReturnType<typeof start>) => {
      say('page-answers-closing', true);
      platform.window.page.emit('start-loading');
    },
  ],
])('nobody asks a page that %s', async (_name, prepare) => {
  for (const quit of ['window', 'application'] as const) {
    // Not startReady, which would say that the page answers. Each case sets up for itself what the
    // page has said.
    const client = start();
    await settle();
    prepare(client);
    if (quit === 'window') client.platform.window.close();
    else client.platform.application.quit();
    // After a closed window the quit comes only when the message to the serial port has succeeded
    // or failed, so it takes some promises.
    await settle();
    expect(client.platform.application.hasEnded).toBe(true);
  }
});

test('a page that ends before it has heard of the wish to quit ends the client, a later crash does not', async () => {
  for (const hasHeard of [false, true]) {
    const { platform } = await startReady();
    const { application, window } = platform;
    // The client learns through a script in the page whether the wish has arrived. One that never
    // answers leaves this open, and the crash then has to end the client, as nobody else will.
    if (!hasHeard) window.page.onRun = () => new Promise(() => {});
    application.quit();
    await settle();
    window.page.emit('process-gone', { reason: 'crashed' });
    await settle();
    expect(application.hasEnded).toBe(!hasHeard);
  }
});

test('a reload by hand goes through the clean-up, unless the client quits', async () => {
  const { platform, say } = await startReady();
  const { page } = platform.window;
  page.emit('reload-requested');
  say('session-cleanup-complete');
  // The first report used up the wish to reload, so this one does nothing and the count stays at
  // one.
  say('session-cleanup-complete');
  expect(platform.callsOf('page.reload')).toHaveLength(1);

  page.emit('reload-requested');
  // A new document in the main frame makes the wish pointless, so the report that follows must not
  // reload the page once more.
  page.emit('navigation-start', { url: START_URL, isMainFrame: true, isSameDocument: false });
  say('session-cleanup-complete');
  expect(platform.callsOf('page.reload')).toHaveLength(1);

  platform.window.isHeldByPage = true;
  say('quit-app');
  // The exit has begun, so this wish is passed over. The report below lets the window go instead
  // of reloading its page.
  page.emit('reload-requested');
  platform.window.isHeldByPage = false;
  say('session-cleanup-complete');
  expect([platform.callsOf('page.reload').length, platform.window.isDestroyed()]).toEqual([1, true]);
});

test('a page that cannot be loaded is told in the log, and the window shows all the same', async () => {
  // Held back until becomeReady, so that createWindow can be replaced before the launch calls it.
  const { platform, lines } = start({ startsUnready: true });
  const createWindow = platform.createWindow.bind(platform);
  platform.createWindow = (options) => {
    const window = createWindow(options);
    window.page.onLoad = (url) => Promise.reject(new LoadError('ERR_FAILED', url));
    return window;
  };
  platform.application.becomeReady();
  await settle();
  expect(lines.find((line) => line.includes('failed to load url'))).toContain('ERR_FAILED');
  // No ready-to-show was sent here. The failed load alone has to bring the window up, or the user
  // would see nothing.
  expect(platform.window.isVisible()).toBe(true);
});

test('only the main frame of the own page writes to the log, and its lines do not come back', async () => {
  const { platform, lines, say, heard } = await startReady();
  // Lines of the start that are still under way would otherwise spoil the count below.
  await settle();
  const line = { moduleName: 'stats', appData: 'ok' };
  const before = heard('log').length;
  platform.messages.receive({ page: platform.window.page, isMainFrame: false }, 'log-to-file', line);
  say('log-to-file', line);
  say('log-to-file', { moduleName: 1 });
  await settle();
  // One line for each message, in their order: the frame is refused, the page's own line is
  // written, and the one whose moduleName is a number is blocked.
  expect(lines.slice(-3)).toEqual([
    expect.stringMatching(/^warn: .*"log-to-file"/),
    'info: 1.0.0, stats ok',
    'warn: 1.0.0, blocked invalid log line',
  ]);
  expect(heard('log')).toHaveLength(before);
});

test('every request of the page is answered, and none of a frame in it', async () => {
  const { platform } = await startReady();
  const frame = { page: platform.window.page, isMainFrame: false };
  // A channel without a handler would be rejected with "No handler", as in the next test. The
  // pattern below does not match that, so it also proves that each of these is answered.
  for (const channel of [
    'show-system-notify',
    'has-focus',
    'sources-requested',
    'get-log-files',
    'release-notes-requested',
    'feature-tour-releases-requested',
    'enable-fullscreen-mode',
    'disable-fullscreen-mode',
    'clear-dns-cache',
    'request-secret',
    'request-server-ssl-certificate-check',
  ])
    await expect(platform.messages.request(frame, channel, {})).rejects.toThrow(/refused outside|untrusted/);
});

test('a sign-in ends with the client, and none begins after it', async () => {
  const { platform } = await startReady();
  const sender = { page: platform.window.page, isMainFrame: true };
  const signIn = () =>
    platform.messages.request(sender, 'request-secret', { authorizeUrl: 'https://provider/?state=s&origin=o' });
  const pending = signIn();
  // At will-quit createApp first ends the sign-in, which answers the pending request as canceled,
  // and then disposes of the ipc. That is why the next request finds no handler.
  platform.application.exit(0);
  expect(await pending).toEqual({ isCanceled: true });
  await expect(signIn()).rejects.toThrow('No handler');
  // Only the first sign-in got as far as the browser.
  expect(platform.callsOf('openExternal')).toHaveLength(1);
});

// The last case has no words of its own and gets the English ones.
test.each([
  ['ru-RU', 'Выход'],
  ['vi-VN', 'Thoát'],
  ['pt-BR', 'Quit'],
])('in %s the menus say %s', async (locale, quit) => {
  const { platform, say, heard } = await startReady();
  say('locale-inited', locale);
  expect([platform.trays[0]?.menu.at(-1)?.label, heard('locale-changed')]).toEqual([quit, ['locale-changed']]);
});

// The entry for updates needs both Windows and a feed. Either one alone leaves only the language.
test.each<[NodeJS.Platform, string | undefined, string[]]>([
  ['win32', 'https://feed.example/', ['Language', 'Updates']],
  ['win32', undefined, ['Language']],
  ['linux', 'https://feed.example/', ['Language']],
])('on %s with the update feed %s the settings are %j', async (system, feedURL, labels) => {
  const { platform } = await startReady({ system, parameters: { feedURL } });
  expect(platform.trays[0]?.menu[0]?.submenu?.map(({ label }) => label)).toEqual(labels);
});

test('the page gets the log files that there are', async () => {
  const { platform } = await startReady();
  // Written after the start, so the file must be read when the page asks. No old log exists, and
  // its field is undefined.
  writeFileSync(join(folder, 'main.log'), 'a line');
  const printed = vi.spyOn(console, 'log').mockImplementation(() => {});
  const sender = { page: platform.window.page, isMainFrame: true };
  expect(await platform.messages.request(sender, 'get-log-files')).toEqual({
    mainLogFile: new TextEncoder().encode('a line'),
    mainOldLogFile: undefined,
  });
  printed.mockRestore();
});

test('a client that can open no window ends as failed', async () => {
  const { platform, lines } = start({ startsUnready: true });
  // Throws before hasOpenedMainWindow is set, so the launch ends the client with code 1 after it
  // has logged the error.
  platform.createWindow = () => {
    throw new Error('no room');
  };
  platform.application.becomeReady();
  await settle();
  expect(platform.callsOf('application.exit')).toEqual([[1]]);
  expect(lines.at(-1)).toContain('failed to initialize: {"name":"Error","message":"no room"}');
});

test('a window that is gone before it was ready leaves nothing behind', async () => {
  const { platform } = start({ startsUnready: true });
  const createWindow = platform.createWindow.bind(platform);
  platform.createWindow = (options) => {
    const window = createWindow(options);
    // Closes the window just after createWindow has handed it over, while the start is still going
    // on. A tray icon made after that would stay without a window to open.
    queueMicrotask(() => window.close());
    return window;
  };
  platform.application.becomeReady();
  await settle();
  expect([platform.application.hasEnded, platform.trays]).toEqual([true, []]);
});

test('on macOS the main window follows once the system has asked for the camera', async () => {
  const answer = deferred<boolean>();
  const { platform } = start({
    system: 'darwin',
    startsUnready: true,
    parameters: { loaderUrl: 'file:///client/loader/index.html' },
  });
  // The camera must still be undecided when the launch looks at it, which is why the platform
  // becomes ready only afterwards.
  platform.mediaStatus.camera = 'not-determined';
  platform.onMediaPrompt = () => answer.promise;
  platform.application.becomeReady();
  await settle();
  expect(platform.windows.map(({ page }) => page.getUrl())).toEqual(['file:///client/loader/index.html']);
  // A failed question must not stop the start: the launch catches it, logs it and goes on to the
  // main window.
  answer.reject(new Error('no prompt'));
  await settle();
  expect(platform.windows.map((window) => window.isDestroyed())).toEqual([true, false]);
  // The first window went before the main one was opened. The all-windows-closed handler passes
  // over that, as hasOpenedMainWindow is still false.
  expect(platform.application.hasEnded).toBe(false);
});
