/*
 * Compares the class text built by createBlock with the expected one, for a block and its
 * elements, with and without modifiers and added classes.
 */
import { expect, test } from 'vitest';

import { createBlock } from './className';

const card = createBlock('card');

// The calls run while the table is built, and each result is also the name of its test. In the
// third row false, an empty text, 0, undefined and NaN all add nothing.
test.each([
  [card(), 'card'],
  [card({ active: true, size: 'extraBig', span: 3 }), 'card card--active card--size-extraBig card--span-3'],
  [card({ active: false, size: '', span: 0, type: undefined, width: NaN }, ''), 'card'],
  [card({ active: true }, 'own other'), 'card card--active own other'],
  [card(undefined, ['own', '', 'other']), 'card own other'],
  [card.element('title'), 'card__title'],
  [card.element('title', { active: true }, 'own'), 'card__title card__title--active own'],
  [card.element(['text', 'link'], { size: 'small' }), 'card__text__link card__text__link--size-small'],
])('"%s"', (text, expected) => {
  expect(text).toBe(expected);
});
