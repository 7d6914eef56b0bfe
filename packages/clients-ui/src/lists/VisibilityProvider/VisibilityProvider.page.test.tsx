/*
 * Checks in a real browser that the provider reports rows as they come into view and leave it, by
 * scrolling, by removal and by unmounting.
 */
import { expect, test } from 'vitest';

import { mount } from '../../testing';
import { useVisibilityRegister, VisibilityProvider } from './VisibilityProvider';
import type { VisibilityChange } from './VisibilityTracker';

function Row({ number }: { number: string }) {
  return (
    <li ref={useVisibilityRegister(number)} style={{ height: 50 }}>
      {number}
    </li>
  );
}

test('follows the rows that are on the screen, until the list goes', async () => {
  const shown = new Set<string>();
  // Made once, outside `show`: a new function at the update would make the provider build a new
  // tracker.
  const onChangeVisibility = ({ visible, hidden }: VisibilityChange) => {
    for (const number of visible) shown.add(number);
    for (const number of hidden) shown.delete(number);
  };
  const show = (numbers: string[]) => (
    <VisibilityProvider delay={0} onChangeVisibility={onChangeVisibility}>
      <ul style={{ height: 99, margin: 0, padding: 0, overflow: 'auto' }}>
        {numbers.map((number) => (
          <Row key={number} number={number} />
        ))}
      </ul>
    </VisibilityProvider>
  );
  const { container, update, unmount } = mount(show(['1', '2', '3', '4']));
  const expectShown = (numbers: string[]) => expect.poll(() => [...shown].toSorted()).toEqual(numbers);

  await expectShown(['1', '2']);
  // Four rows of 50 px make 200 px, so the 99 px box now shows 101 to 200. Row 2 ends at 100 and
  // is out.
  container.querySelector('ul')?.scrollTo(0, 101);
  await expectShown(['3', '4']);
  // Three rows leave 150 px, so the box can scroll by 51 at most, which brings row 2 back.
  update(show(['1', '2', '4']));
  await expectShown(['2', '4']);
  unmount();
  await expectShown([]);
});
