/*
 * Drives the orchestrator through `beforeunload` events on a bare event target put in place of
 * `window`. The callbacks from `setUp` write their names into one list, which shows both the order
 * of the steps and any repeats. A test may override these callbacks.
 */
import { afterEach, expect, test, vi } from 'vitest';

import { UnloadOrchestrator, type UnloadOrchestratorOptions } from '.';

afterEach(() => vi.unstubAllGlobals());

function setUp(options: Partial<UnloadOrchestratorOptions> = {}) {
  const window = new EventTarget();
  // Must precede the orchestrator, whose constructor already adds its listener to `window`.
  vi.stubGlobal('window', window);
  const steps: string[] = [];
  const step = (name: string) => async () => void steps.push(name);
  const orchestrator = new UnloadOrchestrator({
    showNotification: step('question'),
    hideNotification: () => steps.push('no question'),
    closeApp: () => steps.push('closed'),
    ...options,
  });
  /** True when the page is held. */
  const unload = () => {
    const event = new Event('beforeunload', { cancelable: true });
    // The handler assigns a text here, so the event gets a writable property of its own.
    Object.defineProperty(event, 'returnValue', { writable: true });
    // `dispatchEvent` gives false once a listener has prevented the default, hence the negation.
    return !window.dispatchEvent(event);
  };
  return { orchestrator, steps, step, unload };
}

test('holds the page until its handlers have run once, the last one last, whatever fails', async () => {
  const { orchestrator, steps, step, unload } = setUp({ hideNotification: undefined });
  expect(unload()).toBe(false);
  // Registered first, yet sorted behind the others when the close runs.
  orchestrator.on(step('last'), { order: 'last' });
  orchestrator.on(() => Promise.reject(new Error('broken')));
  orchestrator.on(step('first'), { isNeedShowQuestion: true });
  expect(() => orchestrator.on(step('later'), { order: 'last' })).toThrow('Handler with Last order already exist');

  expect([unload(), unload()]).toEqual([true, true]);
  // Joins the close that the first unload began, so no step appears twice.
  await orchestrator.close();
  expect(steps).toEqual(['question', 'first', 'last', 'closed']);
  expect(unload()).toBe(false);
});

test('a close stops where all handlers are taken away', async () => {
  const { orchestrator, steps, step } = setUp();
  // Moves the close's version, so neither the second handler nor `closeApp` is reached.
  orchestrator.on(async () => orchestrator.offAll());
  orchestrator.on(step('second'));
  await orchestrator.close();
  expect(steps).toEqual(['no question']);
});

test('a failure to close reaches the caller, and the page is held no longer', async () => {
  const closeApp = () => {
    throw new Error('not clean');
  };
  const { orchestrator, step, unload } = setUp({ closeApp });
  orchestrator.on(step('handler'));
  await expect(orchestrator.close()).rejects.toThrow('not clean');
  expect(unload()).toBe(false);
});

test('in a browser only a question holds the page, and no handler runs', async () => {
  const { orchestrator, steps, step, unload } = setUp({ mode: 'browser' });
  const asking = step('asking');
  orchestrator.on(step('silent'));
  expect(unload()).toBe(false);
  orchestrator.on(asking, { isNeedShowQuestion: true });
  expect(unload()).toBe(true);
  // A close begins in a microtask: had the unload started one, 'question' would be in the list by
  // now.
  await Promise.resolve();
  orchestrator.off(asking);
  expect([unload(), steps]).toEqual([false, ['no question']]);
});
