/*
 * Checks `BaseStateMachine` with a small counter machine: what listeners hear, what happens to an
 * event that the state can't take, and what `stop` releases.
 */
import { assign, setup } from 'xstate';
import { expect, test, vi } from 'vitest';

import { BaseStateMachine } from './baseStateMachine';

type Event = { type: 'ADD' } | { type: 'LOCK' };

/**
 * `locked` has no transitions, so an `ADD` sent there has to be refused.
 */
const counter = setup({ types: { context: {} as { count: number }, events: {} as Event } }).createMachine({
  id: 'counter',
  initial: 'open',
  context: { count: 0 },
  states: {
    open: {
      on: { ADD: { actions: assign({ count: ({ context }) => context.count + 1 }) }, LOCK: { target: 'locked' } },
    },
    locked: {},
  },
});

test('listeners hear of every change until the end, and an event that does not fit is only told', () => {
  const log = vi.fn();
  class Counter extends BaseStateMachine<typeof counter> {
    override send(event: Event) {
      this.offer(event, log);
    }
  }
  const host = new Counter(counter);
  const states: string[] = [];
  host.onStateChange((state) => states.push(state));
  const release = vi.fn();
  host.addSubscription(release);
  host.send({ type: 'ADD' });
  host.send({ type: 'LOCK' });
  host.send({ type: 'ADD' });
  // 'open' is heard for the first `ADD`, which changes the context alone. The second one reaches
  // no listener and leaves the count at 1.
  expect([states, host.context.count]).toEqual([['open', 'locked'], 1]);
  expect(log.mock.calls).toEqual([
    ['Invalid transition: ADD from locked. Event cannot be processed in current state.'],
  ]);
  host.stop();
  expect(release).toHaveBeenCalledTimes(1);
});
