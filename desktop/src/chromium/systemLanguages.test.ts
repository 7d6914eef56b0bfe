/*
 * Checks the language list, order included, for invented environments, down to an empty one.
 */
import { expect, test } from 'vitest';

import { readSystemLanguages } from './systemLanguages';

// The bare "C" in LC_ALL silences even LANGUAGE, while "C.UTF-8" leaves it in force.
test.each([
  [{ LANG: 'de_DE.UTF-8' }, ['de-DE']],
  [{ LANG: 'de_DE.UTF-8', LANGUAGE: 'pt_BR:fr:de_DE' }, ['pt-BR', 'fr', 'de-DE']],
  [{ LANG: 'de_DE.UTF-8', LC_MESSAGES: 'vi_VN', LANGUAGE: '' }, ['vi-VN']],
  [{ LANG: 'de_DE.UTF-8', LC_ALL: 'C', LANGUAGE: 'de' }, ['en']],
  [{ LANG: 'C.UTF-8', LANGUAGE: 'ca_ES@valencia' }, ['ca-ES']],
  [{}, ['en']],
])('%j means %j', (environment, languages) => {
  expect(readSystemLanguages(environment)).toEqual(languages);
});
