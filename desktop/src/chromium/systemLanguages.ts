/**
 * Tags of the languages that the user's system speaks, most wanted first: LANGUAGE "de_AT:fr" and LANG "de_DE.UTF-8" give
 * "de-AT", "fr" and "de-DE".
 */
export function readSystemLanguages({ LANGUAGE = '', LC_ALL, LC_MESSAGES, LANG }: NodeJS.ProcessEnv): string[] {
  const locale = LC_ALL || LC_MESSAGES || LANG || '';
  // Whoever asks for the untranslated texts gets them, as from every program.
  const names = /^(C|POSIX)$/.test(locale) ? [] : [...LANGUAGE.split(':'), locale];
  const tags = names
    .map((name) => name.replace(/[.@].*$/, '').replace('_', '-'))
    .filter((tag) => /^[a-z]{2,3}(-[A-Z]{2})?$/.test(tag));
  return tags.length > 0 ? [...new Set(tags)] : ['en'];
}
