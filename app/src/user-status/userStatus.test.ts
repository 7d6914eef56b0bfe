/*
 * Runs the real sender and reporter against observable facts and a fake server that records each
 * request. The tests change the facts, settle the answers by hand and step a fake clock, then
 * compare the recorded statuses, so that both the order of reports and their exact timing are
 * pinned.
 */
import { deferred } from '@pelora/utils';
import { observable, runInAction } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { createUserStatusSender } from './createUserStatusSender';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Creating the sender reports at once. With `hasAuth` false the first status is "offline", which
 * the reporter already holds, so `requests` stays empty.
 */
function start(hasAuth: boolean) {
  const facts = observable({ hasAuth, hasCall: false, token: 'anna' });
  const requests: ({ status: string; token: string } & ReturnType<typeof deferred<{ timeToLeave?: number }>>)[] = [];
  const sender = createUserStatusSender({
    hasAvailableAuth: () => facts.hasAuth,
    hasCallActive: () => facts.hasCall,
    getServerApi() {
      // Read when the reporter asks for the api, not when it sends: an api that was kept from
      // before a sign-out still carries the old token.
      const { token } = facts;
      return {
        requestChangeContactStatus({ status }) {
          const answer = deferred<{ timeToLeave?: number }>();
          requests.push({ status, token, ...answer });
          // By the time this rejection is handled, the reporter has let go of the request, so it
          // neither logs it nor schedules a repetition.
          return { response: answer.promise, abort: () => answer.reject(new Error('aborted')) };
        },
      };
    },
  });
  // One action for all the given facts: the reaction runs once, and never sees a new `hasAuth`
  // beside an old token.
  const change = (changed: Partial<typeof facts>) => runInAction(() => Object.assign(facts, changed));
  return { sender, change, requests, last: () => requests.at(-1)!, sent: () => requests.map(({ status }) => status) };
}

test.each([
  [{ timeToLeave: 45 }, 45_000],
  [{ timeToLeave: 0 }, 20_000],
  [new Error('no network'), 20_000],
])('after the answer %o the status is repeated in %i ms', async (answer, delay) => {
  const { last, sent } = start(true);
  if (answer instanceof Error) last().reject(answer);
  else last().resolve(answer);
  // The async form also lets the settled answer be handled, which is what starts the delay.
  // Stopping 1 ms short and then taking that step pins the delay exactly: 45 s gives 45,000 ms,
  // while 0 and a failure both fall back to 20,000 ms.
  await vi.advanceTimersByTimeAsync(delay - 1);
  expect(sent()).toEqual(['registered']);
  await vi.advanceTimersByTimeAsync(1);
  expect(sent()).toEqual(['registered', 'registered']);
});

test("a guest's call is not reported, and neither a replaced report nor a sign-out is repeated", async () => {
  const { change, last, sent } = start(false);
  change({ hasCall: true });
  change({ hasCall: false });
  change({ hasAuth: true });
  change({ hasCall: true });
  change({ hasAuth: false });
  // The last request is "offline" here. 60 s would have room for three repetitions at the default
  // interval.
  last().resolve({});
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent()).toEqual(['registered', 'inCall', 'offline']);
});

test('whoever signs out is offline, although the token is gone and somebody else signs in at once', async () => {
  const { change, requests } = start(true);
  change({ hasAuth: false, token: '' });
  change({ hasAuth: true, token: 'ben' });
  expect(requests.map(({ token, status }) => `${token} ${status}`)).toEqual([
    'anna registered',
    'anna offline',
    'ben registered',
  ]);
  // Had the new sign-in aborted this request, its promise would already be rejected, and resolving
  // it now would change nothing.
  requests[1]!.resolve({});
  await expect(requests[1]!.promise).resolves.toEqual({});
});

test('"offline" is waited for a second at most, and nothing follows it', async () => {
  const { sender, change, sent } = start(true);
  change({ hasCall: true });
  const onOver = vi.fn<() => void>();
  void sender.goOffline().then(onOver);
  // "offline" is never answered in this test, so only the time limit can end the wait.
  await vi.advanceTimersByTimeAsync(999);
  expect(onOver).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(onOver).toHaveBeenCalled();
  change({ hasCall: false });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent()).toEqual(['registered', 'inCall', 'offline']);
});
