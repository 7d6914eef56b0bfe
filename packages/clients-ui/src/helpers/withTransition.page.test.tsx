/*
 * Follows a component wrapped by `withTransition` through its renders. `Fading` stores its newest
 * props in `latest`, through which the tests call `activate` and `deactivate`, and adds a line to
 * `states` at each render. `reach` waits for a state and empties the list, so the next check sees
 * only what came after. Durations of 50 ms are left to end; those of 60 seconds can't end within a
 * test, so something else must have ended them.
 */
import { flushSync } from 'react-dom';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { mount } from '../testing';
import { type TransitionProps, withTransition } from './withTransition';

let latest: TransitionProps;
let states: string[];

beforeEach(() => {
  states = [];
});
// Gives `document.hidden` its real value back after the test that replaces it.
afterEach(() => void vi.restoreAllMocks());

const Fading = withTransition<{ duration?: number }>(
  function Fading({ duration = 50, ...props }: { duration?: number } & TransitionProps) {
    latest = props;
    states.push(`${props.active ? 'active' : 'inactive'}${props.animating ? ' animating' : ''}`);
    return (
      <div ref={props.transitionRef} style={{ opacity: props.active ? 1 : 0, transition: `opacity ${duration}ms` }}>
        <span />
      </div>
    );
  },
  { transitionPropertyName: 'opacity' },
);

/** Waits for the last state. Gives all that there were since it was last asked. */
async function reach(state: string) {
  await expect.poll(() => states.at(-1)).toBe(state);
  return states.splice(0);
}

test('what is shown or hidden animates until its own transition ends', async () => {
  const { container, update } = mount(<Fading />);
  latest.activate();
  // Only `toContain`, because the renders of mounting are still in the list.
  expect(await reach('active')).toContain('active animating');
  latest.deactivate();
  expect(await reach('inactive')).toEqual(['inactive animating', 'inactive']);

  update(<Fading duration={60_000} />);
  latest.activate();
  await reach('active animating');
  const end = new TransitionEvent('transitionend', { propertyName: 'opacity', bubbles: true });
  // The event bubbles up from a child, so its target isn't the element of `transitionRef` and it
  // must change nothing. `flushSync` would have brought any render before the check.
  flushSync(() => container.querySelector('span')?.dispatchEvent(end));
  expect(states).toEqual([]);
  flushSync(() => container.querySelector('span')?.parentElement?.dispatchEvent(end));
  expect(states).toEqual(['active']);
});

test('hides at once when it interrupts the showing', async () => {
  mount(<Fading duration={60_000} />);
  latest.activate();
  await reach('active animating');
  // `animating` is still true, so `changeActive` goes straight to the end: one render, without
  // "inactive animating".
  latest.deactivate();
  expect(await reach('inactive')).toEqual(['inactive']);
});

test('a change that is taken back before it was drawn leaves nothing under way', async () => {
  mount(<Fading />);
  await reach('inactive');
  latest.activate();
  // Both calls come before React renders, so the second still finds `active` false and sees no
  // change. Its `animating: false` overwrites the true of the first.
  latest.deactivate();
  expect(await reach('inactive')).toEqual(['inactive']);
});

test('nothing waits for a transition in a panel that is folded away', async () => {
  const { container, update } = mount(<Fading />);
  latest.activate();
  await reach('active');
  container.style.display = 'none';
  latest.deactivate();
  await reach('inactive');

  container.style.display = '';
  update(<Fading duration={60_000} />);
  latest.activate();
  await reach('active animating');
  // Hiding cancels the running transition. Its `finished` promise rejects, and the wait checks
  // again on that as well.
  container.style.display = 'none';
  await reach('active');
});

test('nor for one that is cancelled before its first frame', async () => {
  const { container } = mount(<Fading duration={60_000} />);
  await reach('inactive');
  // Renders at once, so that the panel is hidden in the same task, before a frame can be drawn.
  flushSync(() => latest.activate());
  expect(states.at(-1)).toBe('active animating');
  container.style.display = 'none';
  await reach('active');
});

test('nothing animates in a hidden page', async () => {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  mount(<Fading active />);
  await reach('active');
  latest.deactivate();
  expect(await reach('inactive')).toEqual(['inactive']);
});
