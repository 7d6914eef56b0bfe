/*
 * Runs the PWA module with an SDK, a notifications store, a fake storage origin and a mocked
 * backend, and then tries the policy checks by themselves. start builds such a page and returns
 * the means to play the browser's events, to read and answer the questions and to look into the
 * storage. The clock is faked, so each test has to move time itself, and the helpers settle
 * pending work before they look.
 */
import { createNotificationsStore } from '@pelora/notifications';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import { createApplicationSdk } from '../../application/createApplicationSdk';
import type { PwaState } from '../../preferences/pwaState';
import { createFakeOrigin } from '../storage/fakePages';
import { PreferencesStorageOwner } from '../storage/PreferencesStorageOwner';
import type { PwaBackendListener } from './contracts';
import { createPwaModule } from './createPwaModule';
import { assertPwaConfigurationData, createPwaPolicy } from './policy';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Advancing by nothing runs what is already due and lets promise callbacks go on, without bringing
 * the interval for updates any closer.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);

async function start(stored?: PwaState) {
  const origin = createFakeOrigin();
  const sdk = createApplicationSdk(
    { applicationId: 'test', variant: 'web', storage: { namespace: 'test' } },
    {
      createStorageOwner: (options) => new PreferencesStorageOwner('web', options, origin.createPlatform),
      subscribeShutdown: () => {},
    },
  );
  await sdk.start();
  // The module reads its initial state from the storage when it is created, so a stored state has
  // to be there before that.
  if (stored) sdk.storage?.write('pwaState', stored);
  await sdk.storage?.flush();
  let browser!: PwaBackendListener;
  const backend = {
    subscribe(listener: PwaBackendListener) {
      // The module subscribes while it is being created, so the listener is there when start
      // returns it.
      browser = listener;
      return () => {};
    },
    checkForUpdates: vi.fn(async () => {}),
    activateUpdate: vi.fn(async (_id: string) => {}),
    reloadAfterInstall: vi.fn(async () => {}),
  };
  const notifications = createNotificationsStore();
  const { store, dispose } = createPwaModule(sdk, notifications, { backend, intervalCheckUpdates: 60_000 });
  onTestFinished(dispose);
  const listQuestions = async () => {
    await settle();
    return Object.values(notifications.state.shownByType).flat();
  };
  return {
    store,
    backend,
    browser,
    offer: (outcome: string) => browser.onInstallPrompt({ prompt: () => {}, userChoice: Promise.resolve({ outcome }) }),
    asks: async () => (await listQuestions()).map(({ message }) => message),
    async answer(isYes: boolean) {
      const [question] = await listQuestions();
      // The first action is the consent. Hiding the question without an action counts as declining
      // it.
      if (isYes) question?.actions[0]?.invoke();
      else question?.hide();
      await settle();
    },
    readStored: () => (origin.records.read('envelope') as { data: { pwaState?: string } }).data.pwaState,
  };
}

test("the update's question waits for the answer to the installation's, which is stored before it is asked", async () => {
  const page = await start();
  page.offer('accepted');
  page.browser.onUpdateAvailable('2');
  const [first] = await page.asks();
  // Looking a second time shows that the update's question is still held back, although both
  // events have come.
  expect([await page.asks(), page.readStored()]).toEqual([[first], 'OFFERED_INSTALL']);
  await page.answer(true);
  // The first question is added back and the list sorted, so the test asks for both questions
  // without fixing which came first.
  expect((await page.asks()).concat(first!).toSorted()).toEqual(['confirmInstallApp', 'confirmUpdate']);
  await page.answer(true);
  // `[[]]` stands for one call without arguments, `[['2']]` for one call with the build's id.
  expect([page.backend.reloadAfterInstall.mock.calls, page.backend.activateUpdate.mock.calls]).toEqual([[[]], [['2']]]);
});

test.each([
  [false, 'accepted'],
  [true, 'dismissed'],
])('an installation answered %s here and %s in the browser is never offered again', async (isYes, outcome) => {
  const page = await start();
  page.offer(outcome);
  await page.answer(isYes);
  // A second offer that the browser would accept: no question may follow, since the earlier
  // refusal was stored.
  page.offer('accepted');
  expect([await page.asks(), page.readStored()]).toEqual([[], 'SKIPPING_OFFER_INSTALL']);
  expect(page.backend.reloadAfterInstall).not.toHaveBeenCalled();
});

test('an installed page looks for updates every minute until one is put off, and again at its next start', async () => {
  // Starting from a stored refusal shows that it held only for the earlier run: this page checks
  // and asks again.
  const page = await start('SKIPPING_UPDATE_PROMPT');
  await vi.advanceTimersByTimeAsync(120_000);
  page.browser.onUpdateAvailable('2');
  await page.answer(false);
  await vi.advanceTimersByTimeAsync(600_000);
  // Two minutes at an interval of 60,000 ms make two checks. The ten minutes after the refusal
  // would add ten more if the interval still ran, but the count stays at 2.
  expect([page.backend.checkForUpdates.mock.calls.length, page.readStored()]).toEqual([2, 'SKIPPING_UPDATE_PROMPT']);
});

test('a pause takes the question away without counting it as declined, and it comes back', async () => {
  const page = await start('INSTALLED');
  page.browser.onUpdateAvailable('2');
  await settle();
  const pause = page.store.pause();
  await pause.prepared;
  // Spreading the state calls its getters and gives a plain object that can be compared.
  expect([await page.asks(), { ...page.store.state }]).toEqual([
    [],
    { value: 'INSTALLED', phase: 'paused', error: undefined },
  ]);
  await pause.resume();
  expect(await page.asks()).toEqual(['confirmUpdate']);
  // The resume gave up the hold, so this handle can't prepare the pause again.
  await expect(pause.retryPreparation()).rejects.toThrow('PwaManager pause is no longer held');
});

test('a newer build that comes meanwhile is offered when the first has failed', async () => {
  const page = await start();
  // Only the first activation fails. Build 3 arrives while build 2 is still being asked about, so
  // the second answer has to reach build 3.
  page.backend.activateUpdate.mockRejectedValueOnce(new Error('Replaced'));
  page.browser.onUpdateAvailable('2');
  page.browser.onUpdateAvailable('3');
  await page.answer(true);
  await page.answer(true);
  expect([page.backend.activateUpdate.mock.calls, await page.asks()]).toEqual([[['2'], ['3']], []]);
});

/**
 * A valid identity from which the policy cases start, each breaking one rule.
 */
const identity = { scopeURL: 'https://a/', scriptURL: 'https://a/w.js', buildId: '1' };

test.each<[string, () => unknown]>([
  ['exact same-origin URL', () => createPwaPolicy({ notificationOnlyScriptURLs: ['https://b/n.js'] }, identity)],
  ['exact same-origin URL', () => createPwaPolicy({}, { ...identity, scriptURL: 'https://a/x%2Fw.js' })],
  ['root worker scope', () => createPwaPolicy({}, { ...identity, scopeURL: 'https://a/app/' })],
  [
    'conflicting scripts',
    () => createPwaPolicy({ trustedApplications: [{ scopeURL: '/', scriptURL: '/other.js' }] }, identity),
  ],
  ['data only', () => assertPwaConfigurationData({ worker: { scriptURL: () => '' } })],
  ['data properties', () => assertPwaConfigurationData(Object.defineProperty({}, 'buildId', { get: () => '1' }))],
])('a configuration is refused: %s', (reason, attempt) => {
  expect(attempt).toThrow(reason);
});
