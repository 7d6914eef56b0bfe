/*
 * Leads the updater through checks, downloads and installations with a fake client, whose methods
 * each test can replace, and a fake platform that answers the message boxes. Left alone, the fake
 * client finds version 2.0.0, downloads it and installs it. Timers are faked, so pauses between
 * tries cost no time. The last test leaves the updater aside and lets the menu and the check at
 * the start share one settings map.
 */
import { EventEmitter } from 'node:events';

import { FakePlatform } from '@pelora/desktop/fake';
import { deferred } from '@pelora/utils';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { AutoUpdateClient, AutoUpdateEvents } from './autoUpdateClient';
import { checkUpdatesAtStart } from './checkUpdatesAtStart';
import { createUpdatesMenu } from './createUpdatesMenu';
import { Updater } from './Updater';

/**
 * Positions of the buttons in the question. The first test expects `cancelId` 1, so dismissing the
 * box means the same as `LATER`.
 */
const DOWNLOAD_NOW = 0;
const LATER = 1;

class FakeClient extends EventEmitter<AutoUpdateEvents> implements AutoUpdateClient {
  setFeedURL = vi.fn<(url: string) => void>();
  /**
   * Reports through the event, before the promise settles, and resolves to undefined: the version
   * is to be had from the event alone.
   */
  checkForUpdates = vi.fn(async () => void this.emit('update-available', { version: '2.0.0' }));
  downloadUpdate = vi.fn<() => Promise<unknown>>(async () => 'done');
  quitAndInstall = vi.fn();
}

function createSurroundings() {
  const platform = new FakePlatform({ name: 'Client' });
  const client = new FakeClient();
  const quitApp = vi.fn();
  const disableUpdates = vi.fn();
  const updater = new Updater({
    platform,
    window: platform.createWindow({ title: '', width: 1, height: 1, page: {} }),
    client,
    feedURL: 'https://feed/',
    log: { info: () => {} },
    // Gives back the message id, so titles can be compared without regard to a language.
    formatMessage: ({ id }) => id,
    quitApp,
    disableUpdates,
  });
  platform.onMessageBox = ({ type }) => (type === 'question' ? DOWNLOAD_NOW : 0);
  /** Titles of the boxes that the user saw. */
  const getTitles = () =>
    platform.callsOf('messageBoxes.show').map(([options]) => (options as { title: string }).title);
  const getProgress = () => platform.callsOf('window.setProgress').flat();
  return { platform, client, quitApp, disableUpdates, updater, getTitles, getProgress };
}

let here: ReturnType<typeof createSurroundings>;
beforeEach(() => {
  vi.useFakeTimers();
  here = createSurroundings();
});
afterEach(() => {
  // `eventNames` lists events that have a listener. A check must take its own listeners off again,
  // while the one for `error` stays, since an emitter without it throws on an error.
  expect(here.client.eventNames()).toEqual(['error']);
  vi.useRealTimers();
});

/**
 * Awaiting the check at once would hang, as its pauses depend on the fake clock. So it is started,
 * the timers are run out, and only then is it awaited.
 */
async function checkToTheEnd(options?: { showErrorInfo: boolean }) {
  const checked = here.updater.checkUpdates(options);
  await vi.runAllTimersAsync();
  await checked;
}

test('an update is downloaded at the second try, installed, and the client ends', async () => {
  const { client, quitApp, getProgress, getTitles } = here;
  // The two behaviours are used up in order: the first try fails, the second reports 40 percent
  // and succeeds.
  client.downloadUpdate.mockRejectedValueOnce(new Error('offline')).mockImplementationOnce(async () => {
    client.emit('download-progress', { percent: 40 });
  });
  // Checked during the installation, to prove that the progress bar went from 0.4 back to 0 before
  // it. A mismatch throws, which the updater takes for a failed installation, and so shows up in
  // the titles and in `quitApp` below.
  client.quitAndInstall.mockImplementation(() => expect(getProgress()).toEqual([0.4, 0]));
  await checkToTheEnd();
  expect(getTitles()).toEqual(['updatesAvailable']);
  expect(here.platform.callsOf('messageBoxes.show')[0]?.[0]).toMatchObject({ message: 'Client 2.0.0', cancelId: 1 });
  // `[[]]` is exactly one call without arguments.
  expect([client.quitAndInstall.mock.calls, quitApp.mock.calls]).toEqual([[[]], [[]]]);
});

test('later means not now', async () => {
  here.platform.onMessageBox = () => LATER;
  await checkToTheEnd();
  expect(here.client.downloadUpdate).not.toHaveBeenCalled();
});

test.each([
  ['no update', (client: FakeClient) => void client.emit('update-not-available')],
  ['an error event', (client: FakeClient) => void client.emit('error', new Error('no feed'))],
  ['a failed check', () => Promise.reject(new Error('no feed'))],
])('%s is told to who asked, not at the start', async (_name, check) => {
  // The outcome arrives as an event in the first two cases and as a rejection without any event in
  // the third.
  here.client.checkForUpdates.mockImplementation(async () => check(here.client));
  await checkToTheEnd({ showErrorInfo: false });
  expect(here.getTitles()).toEqual([]);
  // The same updater again: the silent check must not block this one. The titles add up over both,
  // so the single one belongs to this call.
  await checkToTheEnd();
  expect(here.getTitles()).toEqual(['updatesNotAvailable']);
});

test('the third failed download switches updates off', async () => {
  here.client.downloadUpdate.mockRejectedValue(new Error('offline'));
  // Each round makes three tries, and failed rounds are counted across checks: nine downloads in
  // all, with updates switched off only after the third round.
  for (const isDisabled of [false, false, true]) {
    await checkToTheEnd();
    expect(here.disableUpdates.mock.calls.length > 0).toBe(isDisabled);
  }
  expect(here.client.downloadUpdate).toHaveBeenCalledTimes(9);
  expect(here.quitApp).not.toHaveBeenCalled();
});

test('a download is left alone by checks and errors', async () => {
  const { client, updater, getProgress } = here;
  const download = deferred<unknown>();
  client.downloadUpdate.mockReturnValue(download.promise);
  // Left unawaited, as it stays in its download until the promise is resolved below.
  const first = updater.checkUpdates();
  await vi.runAllTimersAsync();
  await updater.checkUpdates();
  client.emit('error', new Error('connection lost'));
  client.emit('download-progress', { percent: 50 });
  // One check, not two: the second call returned without asking the client. The lost connection
  // did not reset the progress either, so 50 percent gives the only entry.
  expect([client.checkForUpdates.mock.calls.length, getProgress()]).toEqual([1, [0.5]]);
  // Lets the first check finish and remove its listeners, which `afterEach` insists on.
  download.resolve('done');
  await first;
});

test('a failed installation leaves the client running', async () => {
  here.client.quitAndInstall.mockImplementation(() => {
    throw new Error('no rights');
  });
  await checkToTheEnd();
  // The failure is told in a second box, under the same title as a check that found nothing.
  expect(here.getTitles()).toEqual(['updatesAvailable', 'updatesNotAvailable']);
  expect(here.quitApp).not.toHaveBeenCalled();
});

test('the menu decides about the check at the next start', async () => {
  const settings = new Map<string, unknown>();
  const checkUpdates = vi.fn(async () => {});
  const start = () =>
    checkUpdatesAtStart({
      updater: { checkUpdates },
      settings,
      checkReadyToInteract: async () => {},
      log: { info: () => {} },
    });
  // Builds the menu afresh on each call, so `checked` shows what the settings hold and not the
  // state of an older item.
  const getCheckbox = () =>
    createUpdatesMenu({ formatMessage: ({ id }) => id, checkUpdates, settings, isEnabledUpdateMenu: true })
      .submenu?.[0];

  await start();
  expect(checkUpdates.mock.calls).toEqual([[{ showErrorInfo: false }]]);
  expect(getCheckbox()?.checked).toBe(true);
  // Writes the choice into the shared map. The start below reads it and skips its check, so the
  // count stays at 1; with the map still empty, the first start did check.
  getCheckbox()?.click?.({ checked: false });
  expect(getCheckbox()?.checked).toBe(false);
  await start();
  expect(checkUpdates).toHaveBeenCalledTimes(1);
});
