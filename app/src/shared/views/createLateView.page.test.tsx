/*
 * Mounts late views in a browser page and checks when their loaders run and what is drawn
 * meanwhile. The loaders are spies or resolve at once, so the tests steer by the order of calls
 * and not by time. Covered are the idle prefetch, a retry after a failure, and a view that waits
 * for an observable condition.
 */
import { mount } from '@pelora/clients-ui/testing';
import { createDeferred } from '@pelora/framework';
import { observable, runInAction } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { createLateView, prefetchLateViews } from './createLateView';

const Greeting = ({ name }: { name: string }) => <h1>Hello {name}</h1>;

test('a view that was fetched while the page was idle is drawn at once; one for first use is left alone', async () => {
  const loadSeldom = vi.fn(() => Promise.resolve(Greeting));
  createLateView(loadSeldom, { fetch: 'first-use' });
  const Late = createLateView(() => Promise.resolve(Greeting));
  // The prefetch begins here. What is registered is the end it returns, which clears the waiting
  // views so that none is left for the next test.
  onTestFinished(prefetchLateViews());

  // One after the other: when it is the turn of a view that was made later, those before it are there.
  const turn = createDeferred();
  // Requests run in the order of creation and each is awaited, so this loader runs only after
  // `Late` has its component.
  createLateView(() => {
    turn.resolve();
    return Promise.resolve(Greeting);
  });
  await turn.promise;

  expect(mount(<Late name="Anna" />).container.textContent).toBe('Hello Anna');
  expect(loadSeldom).not.toHaveBeenCalled();
});

test('a view that failed to load stays empty, and is fetched again at its next use', async () => {
  const failure = Promise.reject(new Error('offline'));
  const load = vi.fn(() => Promise.resolve(Greeting)).mockReturnValueOnce(failure);
  const Late = createLateView(load, { fetch: 'first-use' });
  const first = mount(<Late name="Anna" />);
  await expect(failure).rejects.toThrow('offline');
  expect(first.container.textContent).toBe('');

  // Both instances share one request: the second finds it already made, so the count goes from 1
  // to 2 and not to 3.
  mount([<Late key="ben" name="Ben" />, <Late key="carla" name="Carla" />]);
  await expect.element(page.getByRole('heading', { name: 'Hello Ben' })).toBeVisible();
  expect(load).toHaveBeenCalledTimes(2);
});

test('a view that is empty at first is fetched once there is something to show', async () => {
  const isNeeded = observable.box(false);
  const load = vi.fn(() => Promise.resolve(Greeting));
  const Late = createLateView(load, { isNeeded: () => isNeeded.get() });
  mount(<Late name="Anna" />);
  expect(load).not.toHaveBeenCalled();

  runInAction(() => isNeeded.set(true));
  await expect.element(page.getByRole('heading', { name: 'Hello Anna' })).toBeVisible();
});
