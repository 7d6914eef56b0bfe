/*
 * Tests the register of a window's applications through its epoch, which goes up by one whenever a
 * member comes or goes, and the visibility source through a bare `EventTarget` in place of the
 * document.
 */
import { expect, test, vi } from 'vitest';

import { ApplicationHost, getApplicationHost } from './ApplicationHost';
import { createVisibilitySource } from './createVisibilitySource';

/**
 * Nothing here may pause a member: a call of `suspend` fails the test.
 */
const member = { isReady: () => true, suspend: () => expect.unreachable(), flush: async () => {} };

test('a window counts the applications in it', () => {
  const window = {};
  const leave = getApplicationHost(window).reserve({ ...member, ready: Promise.reject(new Error('Start failed')) });
  getApplicationHost(window).reserve({ ...member, ready: Promise.resolve() });
  leave();
  leave();
  // Two arrivals and one departure make 3. The second `leave` finds its membership gone and counts
  // nothing.
  expect(getApplicationHost(window).state).toEqual({ size: 1, membershipEpoch: 3, isSuspended: false });
  expect(getApplicationHost({}).state.size).toBe(0);
});

test('a window whose memberships can no longer be told apart takes no more', () => {
  // Joining reaches the last safe integer, which still works. Leaving goes one past it: the member
  // is removed, yet the call throws.
  const host = new ApplicationHost(Number.MAX_SAFE_INTEGER - 1);
  const join = () => host.reserve({ ...member, ready: Promise.resolve() });
  const leave = join();
  const { assertUnchanged } = host.takeMembership();
  expect(leave).toThrow('Application host membership overflow');
  expect(assertUnchanged).toThrow('Application host membership changed');
  expect(join).toThrow('Application host is suspended');
});

test('visibility is told while the application is active', () => {
  const page = Object.assign(new EventTarget(), { visibilityState: 'visible' });
  let isActive = true;
  const source = createVisibilitySource(page as Parameters<typeof createVisibilitySource>[0], () => isActive);
  const listener = vi.fn();
  source.subscribe(listener);
  const change = (visibilityState: DocumentVisibilityState) => {
    page.visibilityState = visibilityState;
    page.dispatchEvent(new Event('visibilitychange'));
  };
  change('hidden');
  isActive = false;
  change('visible');
  isActive = true;
  source.dispose();
  change('hidden');
  // Only the first change arrives: the second came while inactive, the third after disposal.
  expect(listener.mock.calls).toEqual([[{ isSuspended: false, isVisible: false }]]);
  expect(() => source.subscribe(listener)).toThrow('Application visibility source is disposed');
});
