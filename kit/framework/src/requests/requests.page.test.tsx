/*
 * Mounts a component that only publishes what useAbortableRequest returns, and drives the hook
 * through that view. Runs and resets go through the latest view.current; callbacks and state are
 * compared afterwards, by polling where an answer has to arrive first.
 */
import { createAbortableRequest, type AbortableRequest } from '@pelora/async';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';

import { useAbortableRequest, type RequestCallbacks } from './useRequest';

function mountRequest<Result>(request: () => AbortableRequest<Result>, callbacks?: RequestCallbacks<Result>) {
  const view = {} as { current: ReturnType<typeof useAbortableRequest<Result>> };
  function Screen() {
    view.current = useAbortableRequest(request, callbacks);
    return null;
  }
  const root = createRoot(document.createElement('main'));
  // Rendered synchronously, so view.current is filled by the time the helper returns.
  flushSync(() => root.render(<Screen />));
  return { view, leave: () => flushSync(() => root.unmount()) };
}

test('a screen follows its request; a second one shows only after a reset', async () => {
  const answers = [
    createAbortableRequest(() => Promise.reject(Object.assign(new Error('no'), { id: 'ID_403_ERROR' }))),
    createAbortableRequest(async () => 'too early'),
    createAbortableRequest(async () => 'granted'),
  ] as AbortableRequest<string>[];
  const onSuccess = vi.fn();
  const onFail = vi.fn();
  const { view } = mountRequest(() => answers.shift()!, { onSuccess, onFail });
  view.current.run();
  await expect.poll(() => view.current.serverError).toBe('ID_403_ERROR');
  expect(onFail).toHaveBeenCalledWith('ID_403_ERROR');

  view.current.run();
  await expect.poll(() => onSuccess.mock.calls).toEqual([['too early']]);
  // The second answer reached onSuccess, but the state still shows the first failure because
  // nothing has reset it.
  expect(view.current).toMatchObject({ response: undefined, serverError: 'ID_403_ERROR', isLoading: false });

  flushSync(() => view.current.resetCurrentState());
  expect(view.current).toMatchObject({ isIdle: true, serverError: undefined });
  flushSync(() => view.current.run());
  expect(view.current.isLoading).toBe(true);
  await expect.poll(() => view.current.response).toBe('granted');
});

test('a screen that goes aborts its newest request', () => {
  const aborts = [vi.fn(), vi.fn()];
  // These promises never settle, so both requests are still open when the screen goes.
  const { view, leave } = mountRequest(() => ({ promise: new Promise(() => {}), abort: aborts.shift()! }));
  // Picked out before the runs, as each run shifts one abort out of the array.
  const [first, second] = aborts;
  view.current.run();
  view.current.run();
  leave();
  // The second run replaced the abort that the hook holds, so only that one is called.
  expect([first!.mock.calls.length, second!.mock.calls.length]).toEqual([0, 1]);
});
