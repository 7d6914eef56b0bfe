/*
 * Reads one release from `<basePath>/<version>/<language>/`, where public and preview notes are
 * separate files. The notes fall back to the default language file by file, while the tour steps
 * come from the default language's public file alone. A missing file is an expected case; other
 * read errors are passed on.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';

import { LOCALES } from '@pelora/translations';

import type { ShellLog } from '../../utils/shellLog';
import { readFeatureTourTestIds, stripFeatureTourSection } from './featureTourSection';

/** Every release has notes in this language. */
const DEFAULT_LOCALE = 'ru';
const PUBLIC_RELEASE_NOTES_FILENAME = 'public.md';
const PREVIEW_RELEASE_NOTES_FILENAME = 'preview.md';

interface Parameters {
  basePath: string;
  locale: string;
  isPreview: boolean;
  log?: Pick<ShellLog, 'info'>;
}

/** Gives one release's notes. Each of its files comes in the default language where the wanted one has none. */
export function resolveGetReleaseNotesFromFile({ basePath, locale, isPreview, log }: Parameters) {
  // Only a known locale becomes part of a path; an unknown one gives the default folder.
  const folder = LOCALES.find((known) => known === locale) ?? DEFAULT_LOCALE;

  return async (version: string): Promise<string> => {
    const readNotes = async (name: string, label: string) => {
      const defaultPath = join(basePath, version, DEFAULT_LOCALE, name);
      const currentPath = join(basePath, version, folder, name);
      log?.info(`defaultPath${label}: ${defaultPath}`);
      log?.info(`currentPath${label}: ${currentPath}`);
      const current = await readIfPresent(currentPath);
      log?.info(`pathTo${label}: ${current === undefined ? defaultPath : currentPath}`);
      // An empty file is still a file: `??` falls back on undefined, not on an empty text.
      return current ?? readIfPresent(defaultPath);
    };
    const [publicNotes, previewNotes] = await Promise.all([
      readNotes(PUBLIC_RELEASE_NOTES_FILENAME, 'Public'),
      readNotes(PREVIEW_RELEASE_NOTES_FILENAME, 'Preview'),
    ]);
    // The preview file counts even when it was not asked for: a release that has nothing else
    // yields its heading alone instead of an error.
    if (publicNotes === undefined && previewNotes === undefined)
      throw new Error(`No release notes found for version ${version}`);

    const texts = [publicNotes, isPreview ? previewNotes : undefined].filter((text) => text !== undefined);
    return [`## ${version}`, ...texts.map(stripFeatureTourSection)].join('\n\n').trim();
  };
}

/** The steps of the feature tour that came with a release. All languages share them. */
export async function readReleaseTestIds(basePath: string, version: string): Promise<string[]> {
  const text = await readIfPresent(join(basePath, version, DEFAULT_LOCALE, PUBLIC_RELEASE_NOTES_FILENAME));
  return text === undefined ? [] : readFeatureTourTestIds(text);
}

async function readIfPresent(path: string): Promise<string | undefined> {
  try {
    return await readFile(path, 'utf8');
  } catch (error) {
    // Absence is the one failure that becomes undefined. Lacking permission, for example, still
    // throws.
    if (error instanceof Error && 'code' in error && error.code === 'ENOENT') return undefined;
    throw error;
  }
}
