/*
 * Filters a mixed list of clipboard texts and expects the number and both links to stay, in their
 * order, while blanks, prose and a mail address drop out.
 */
import { expect, test } from 'vitest';

import { isPasteDialable } from './isPasteDialable';

test('only links and numbers are taken from the clipboard', () => {
  const dialable = ['3001', 'pelora://3001', 'https://meet.example/client?conference=3001'];
  expect([...dialable, '', ' \n', 'my password', 'anna@practice.example'].filter(isPasteDialable)).toEqual(dialable);
});
