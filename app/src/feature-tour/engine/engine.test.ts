/*
 * Runs the whole engine against a faked page and faked sources, and checks it mainly by the queue
 * written as text. `start` builds the engine with the real core and server APIs, waits for the
 * load and hands back the actions together with the callbacks that the engine registered. The
 * tests then send events, page readings or a call through these, and compare the queue, the
 * unavailable notice and the load errors.
 */
import { noop } from '@pelora/utils';
import { observable, runInAction } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';

import { FeatureTourCoreApi } from '../FeatureTourCoreApi';
import { FeatureTourServerApi, type TourSources } from '../FeatureTourServerApi';
import type { LayoutReading } from '../page/DomLayoutObserver';
import { buildFeatureTourCatalog } from '../steps/buildFeatureTourCatalog';
import { createFeatureTourEngine } from './FeatureTourEngine';

const version = { major: 1, minor: 0, revision: 0 };
const tables = {
  beforeCallStepDefinitions: {
    quickActions: { testId: 'a' },
    accountMenu: [{ testId: 'b' }, { testId: 'c' }],
    dialpad: { testId: 'd' },
  },
  inCallStepDefinitions: { chatPanel: { testId: 'call' } },
};

async function start(sources: Partial<TourSources> = {}) {
  const isInCall = observable.box(false);
  const hasCallActive = () => isInCall.get();
  // These entries are placeholders: `listen` overwrites them as the engine subscribes. Call them
  // through `page`, since a function taken out early could still be the placeholder.
  const page = { askForHelp: noop, read: (_reading: LayoutReading) => {}, unmount: noop };
  const [show, onLoadError] = [vi.fn(), vi.fn()];
  const listen = <Name extends keyof typeof page>(name: Name, callback: (typeof page)[Name]) => {
    page[name] = callback;
    return noop;
  };
  const { state, executableActions, destroy } = createFeatureTourEngine({
    coreApi: new FeatureTourCoreApi({
      ...tables,
      hasCallActive,
      onLoadError,
      notificator: { featureTour: { hideAll: noop, notifications: { showUnavailable: { show } } } },
      onFullTourRequested: (callback) => listen('askForHelp', callback),
    }),
    serverApi: new FeatureTourServerApi({
      ...tables,
      isInCallTourEnabled: false,
      catalog: buildFeatureTourCatalog({ ...tables, hasCallActive, hasAvailableConferenceEditor: () => true }),
      pauseTourTestIds: ['dialog'],
      getAppVersionRange: () => ({ to: version }),
      getFeatureTourReleases: async () => [],
      waitForScreens: async () => {},
      ...sources,
    }),
    domLayoutObserver: {
      observeClicks: () => noop,
      tryClickOnNestedButton: () => false,
      observeLayout: (_, callback) => listen('read', callback),
      subscribeUnmountItemByTestId: (_, callback) => listen('unmount', callback),
    },
  });
  // Registered before the wait, so the engine is destroyed even if the test fails later.
  onTestFinished(destroy);
  // Promise callbacks run before `setImmediate` does, so a load whose sources settle at once is
  // over when `start` returns.
  await new Promise(setImmediate);
  /** The queue, with the current step in brackets. */
  const queue = () =>
    state
      .getQueuedSteps()
      .map((step) => (step === state.getCurrentStep() ? `[${step.id}]` : step.id))
      .join(' ');
  const setCall = (isActive: boolean) => runInAction(() => isInCall.set(isActive));
  return { ...executableActions, page, queue, setCall, show, onLoadError };
}

/**
 * Entries may name a whole definition or a single step. With none, the queue stays empty.
 */
const update = (...entries: string[]) => ({
  getAppVersionRange: () => ({ from: version, to: version }),
  getFeatureTourReleases: async () => entries,
});

// In the update, `dialpad` gives d and `accountMenu` gives b and c. The extra `b` adds no second
// copy, `unknown` is dropped, and the order is that of the entries, not of the tables.
test.each([
  ['a first start', {}, '[a] b c d'],
  ['a first start with the steps of a call', { isInCallTourEnabled: true }, '[a] b c d call'],
  ['an update', update('dialpad', 'unknown', 'accountMenu', 'b', 'chatPanel'), '[d] b c'],
  ['a later start', update(), ''],
  ['a page without a shell', { getAppVersionRange: () => ({}) }, ''],
])('the queue of %s', async (_, sources, expected) => {
  expect((await start(sources)).queue()).toBe(expected);
});

// A step without a target leaves the queue. In the second row the tour goes a, b, c and back to b;
// b is then missing, so it is passed backward to a. In the third it is back at a, with nothing
// before it, and goes on to b.
test.each([
  [['previous', 'next', 'missingTarget'], 'a [c] d'],
  [['next', 'next', 'previous', 'missingTarget'], '[a] c d'],
  [['next', 'previous', 'missingTarget'], '[b] c d'],
  [['next', 'next', 'next', 'next'], ''],
  [['skip', 'next'], ''],
] as const)('after %o the queue is "%s"', async (events, expected) => {
  const { navigate, queue, show } = await start();
  for (const event of events) navigate.executeTourEvent(event);
  expect([queue(), show.mock.calls]).toEqual([expected, []]);
});

// The queue starts as a and d, and c is put between them. The second click names a step outside
// the catalog, so c stays current.
test('a click leads also to a step that is not queued', async () => {
  const { navigate, queue } = await start(update('a', 'd'));
  navigate.executeClick({ testId: 'a', stepId: 'c' });
  navigate.executeClick({ testId: 'c', stepId: 'unknown' });
  expect(queue()).toBe('a [c] d');
});

test('a dialog holds the tour until it has gone, unless the tour speaks of it', async () => {
  const { navigate, queue, page } = await start();
  // One inner list per pausing identifier, here only `dialog`. This dialog contains a step's
  // content, so it does not block and the next event still leads to b.
  page.read([[{ isVisible: true, containsContent: true, isInsideContainer: false }]]);
  navigate.executeNext();
  page.read([[{ isVisible: true, containsContent: false, isInsideContainer: false }]]);
  navigate.executeNext();
  navigate.executeComplete();
  expect(queue()).toBe('a [b] c d');
  // Neither next nor complete had any effect during the block; once the dialog is gone, the same
  // event moves on to c.
  page.unmount();
  navigate.executeNext();
  expect(queue()).toBe('a b [c] d');
});

test('a call ends the tour, and help is unavailable until it is over', async () => {
  const { queue, page, setCall, show } = await start();
  // Starting the call empties the queue silently. Only a request for help during it shows the
  // notice, hence the counts 0 and then 1.
  setCall(true);
  expect([queue(), show.mock.calls.length]).toEqual(['', 0]);
  page.askForHelp();
  expect([queue(), show.mock.calls.length]).toEqual(['', 1]);
  setCall(false);
  page.askForHelp();
  expect(queue()).toBe('[a] b c d');
});

test('a failed load is reported, and help is refused after it', async () => {
  const error = new Error('no folder');
  const { queue, page, onLoadError } = await start({ getFeatureTourReleases: () => Promise.reject(error) });
  page.askForHelp();
  // The nested array demands exactly one report, carrying the very error that was thrown.
  expect([queue(), onLoadError.mock.calls]).toEqual(['', [[error]]]);
});
