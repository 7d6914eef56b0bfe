/*
 * Checks findCaptionError with captions grouped by expected error, on both sides of the 130 limit.
 * Captions with another result are collected and compared with an empty list, so a failure names
 * them.
 */
import { expect, test } from 'vitest';

import { findCaptionError } from './createParticipantCaptionFormStore';

test.each([
  [undefined, ['a', 'Anna Berg', 'Зал № 5', 'x'.repeat(130), 'Müller (R&D)']],
  ['participantCaptionLength', ['']],
  ['participantCaptionMaxLength_130', ['x'.repeat(131)]],
  ['participantCaptionCharacters', ['a=b', 'λ', '会', ' a', 'a ', 'a  b', 'a\tb', 'a\u00A0b', 'a\n']],
])('captions with the error %s', (error, captions) => {
  expect(captions.filter((caption) => findCaptionError(caption) !== error)).toEqual([]);
});
