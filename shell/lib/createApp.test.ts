import { LoadError } from '@pelora/desktop';
import { FakePlatform, type FakePlatformOptions } from '@pelora/desktop/fake';
import { deferred } from '@pelora/utils';
import { expect, test, vi } from 'vitest';

import { createShellLog } from '../utils/shellLog';
import { createStartMarks } from '../utils/startMarks';
import { createApp } from './createApp';
import { ConfirmedCertificates } from './security/confirmedCertificates';

function start(options?: FakePlatformOptions, readPasswordStoreKey = () => Promise.resolve<string | undefined>('key')) {
  const platform = new FakePlatform(options);
  const lines: string[] = [];
  const log = createShellLog('1.0.0', { write: (level, text) => lines.push(`${level}: ${text}`) });
  const onFirstScreen = vi.fn();
  createApp({
    platform,
    log,
    mark: createStartMarks(log, 0, () => 5),
    title: 'Client',
    startUrl: 'https://client.example/index.html',
    userAgent: 'Client',
    bridge: { path: 'bridge.js', source: '' },
    bridgeStartData: { version: '1.0.0' },
    readPasswordStoreKey,
    confirmedCertificates: new ConfirmedCertificates(),
    onFirstScreen,
  });
  return { platform, lines, onFirstScreen };
}

const settle = () => new Promise((resolve) => setImmediate(resolve));

test('the window appears once its page has painted, and the first screen is reported', async () => {
  const { platform, lines, onFirstScreen } = start();
  await settle();
  const { window } = platform;
  window.page.onRun = () => ({ pageStarted: 10, firstPaint: 20, firstScreen: 30 });
  expect([window.isVisible(), window.page.getUrl()]).toEqual([false, 'https://client.example/index.html']);
  window.emit('ready-to-show');
  await settle();
  expect(window.isVisible()).toBe(true);
  expect(onFirstScreen).toHaveBeenCalledOnce();
  expect(lines).toContain('info: 1.0.0, start mark "first screen" at 30 ms');
});

test('the page waits for the key to its passwords, and finds it in its start data', async () => {
  const key = deferred<string>();
  const { platform } = start({}, () => key.promise);
  await settle();
  const { page } = platform.window;
  expect(page.getUrl()).toBe('');
  key.resolve('secret');
  await settle();
  expect(page.getUrl()).not.toBe('');
  expect(page.options.bridge?.startData?.()).toEqual({ version: '1.0.0', passwordStoreKey: 'secret' });
});

test('a small display gets a window that fits', async () => {
  const workArea = { x: 0, y: 0, width: 1280, height: 670 };
  const { platform } = start({ displays: [{ bounds: workArea, workArea }] });
  await settle();
  expect(platform.window.options).toMatchObject({ width: 1280, height: 670, minWidth: 1280, minHeight: 670 });
});

test('a second start ends without a window, and the first one shows its own', async () => {
  const readKey = vi.fn();
  const second = start({ isFirstInstance: false }, readKey);
  await settle();
  expect([second.platform.windows.length, second.platform.application.hasEnded]).toEqual([0, true]);
  // Two that make a first key at once would leave the page with the wrong one.
  expect(readKey).not.toHaveBeenCalled();

  const { platform } = start();
  await settle();
  platform.window.show();
  platform.window.minimize();
  platform.application.emit('second-instance', []);
  expect([platform.window.isMinimized(), platform.window.isFocused()]).toEqual([false, true]);
});

test('closing the window ends the client', async () => {
  const { platform } = start();
  await settle();
  platform.window.close();
  expect(platform.application.hasEnded).toBe(true);
});

test('a page that cannot be loaded is told in the log, and the window shows all the same', async () => {
  const { platform, lines } = start({ startsUnready: true });
  const createWindow = platform.createWindow.bind(platform);
  platform.createWindow = (options) => {
    const window = createWindow(options);
    window.page.onLoad = (url) => Promise.reject(new LoadError('ERR_FAILED', url));
    return window;
  };
  platform.application.becomeReady();
  await settle();
  expect(lines.find((line) => line.startsWith('error'))).toContain('ERR_FAILED');
  expect(platform.window.isVisible()).toBe(true);
});

test('only the main frame of the own page writes to the log', async () => {
  const { platform, lines } = start();
  await settle();
  const { page } = platform.window;
  const line = { moduleName: 'stats', appData: 'ok' };
  platform.messages.receive({ page, isMainFrame: false }, 'log-to-file', line);
  platform.messages.receive({ page, isMainFrame: true }, 'log-to-file', line);
  platform.messages.receive({ page, isMainFrame: true }, 'log-to-file', { moduleName: 1 });
  expect(lines.slice(-3)).toEqual([
    expect.stringMatching(/^warn: .*"log-to-file"/),
    'info: 1.0.0, stats ok',
    'warn: 1.0.0, blocked invalid log line',
  ]);
});
