import { formatNumberToVersion } from '@pelora/utils';

import type { ShellLog } from '../../utils/shellLog';
import { readReleaseTestIds, resolveGetReleaseNotesFromFile } from './readRelease';
import { getAvailableReleases, getLastTenReleases, resolveFilterReleases, type VersionRange } from './releases';

interface Parameters {
  basePath: string;
  log: Pick<ShellLog, 'info'>;
}

interface NotesRequest extends VersionRange {
  locale: string;
  /** Adds the notes that only testers see. */
  isPreview?: boolean;
}

/** Gives the notes of the newest releases in a range as one Markdown text, newest first. */
export function resolveGetReleaseNotes({ basePath, log }: Parameters) {
  return async ({ from, to, locale, isPreview = false }: NotesRequest): Promise<string> => {
    const releases = await getLastTenReleases(basePath, resolveFilterReleases({ from, to }));
    log.info(`Releases to show: ${JSON.stringify(releases)}`);
    const getNotes = resolveGetReleaseNotesFromFile({ basePath, locale, isPreview, log });
    const notes = await Promise.all(releases.map((release) => getNotes(formatNumberToVersion(release))));
    log.info(`releaseNotes: ${JSON.stringify(notes)}`);
    return notes.join('\n\n');
  };
}

/** Gives the steps of the feature tour that the releases in a range brought, those of the newest first. */
export function resolveGetFeatureTourReleases({ basePath, log }: Parameters) {
  return async (range: VersionRange): Promise<string[]> => {
    const releases = await getAvailableReleases(basePath);
    log.info(`Releases: ${JSON.stringify(releases)}`);
    const testIds = await Promise.all(
      releases
        .filter(resolveFilterReleases(range))
        .map((release) => readReleaseTestIds(basePath, formatNumberToVersion(release))),
    );
    const result = [...new Set(testIds.flat())];
    log.info(`Result: ${JSON.stringify(result)}`);
    return result;
  };
}
