import { expect, test } from 'vitest';

import { mount } from '../testing';
import { observerMemo, type PropsComparison } from './observerMemo';

type Props = { items?: string[]; other?: string[]; x?: number; y?: number };

const list = ['a', 'b'];

test.each<[string, PropsComparison<Props>, Props, Props, boolean]>([
  ['the same members in another order', { arrays: ['items'] }, { items: ['a', 'b'] }, { items: ['b', 'a'] }, false],
  ['another member', { arrays: ['items'] }, { items: ['a', 'b'] }, { items: ['a', 'c'] }, true],
  ['a member less', { arrays: ['items'] }, { items: ['a', 'b'] }, { items: ['a'] }, true],
  ['a list that comes', { arrays: ['items'], strictEqual: ['x'] }, {}, { items: ['a'] }, true],
  ['no list before and after', { arrays: ['items'] }, { items: undefined }, { items: undefined }, false],
  ['another value beside the list', { arrays: ['items'] }, { items: list, x: 1 }, { items: list, x: 2 }, true],
  ['a value that counts', { strictEqual: ['x'] }, { x: 1 }, { x: 2 }, true],
  ['a value that does not count', { strictEqual: ['x'] }, { x: 1, y: 1 }, { x: 1, y: 2 }, false],
  ['a new list beside values that count', { strictEqual: ['x'] }, { other: ['a'] }, { other: ['a'] }, true],
])('%s', (_case, comparison, before, after, isDrawnAgain) => {
  let draws = 0;
  const Example = observerMemo<Props>(() => {
    draws += 1;
    return null;
  }, comparison);
  const { update } = mount(<Example {...before} />);
  update(<Example {...after} />);
  expect(draws).toBe(isDrawnAgain ? 2 : 1);
});
