/*
 * Registers the handlers for two questions of the page: the notes of a range of releases, and the
 * feature tour steps they brought. Each handler turns the untyped request into a checked range and
 * passes it to a reader bound to the base path. Without that path the handlers are still
 * registered, so the page gets an error as its answer.
 */
import { FEATURE_TOUR_RELEASES_REQUESTED, RELEASE_NOTES_REQUESTED } from '@pelora/shell-bridge';
import type { SemanticVersion } from '@pelora/utils';

import type { ShellLog } from '../../utils/shellLog';
import type { TrustedIpc } from '../createTrustedIpc';
import { resolveGetFeatureTourReleases, resolveGetReleaseNotes } from './getReleaseNotes';
import type { VersionRange } from './releases';

interface Parameters {
  ipc: Pick<TrustedIpc, 'handlePageRequest'>;
  /** Where the notes lie. Without it every request fails. */
  basePath?: string;
  applicationName: string;
  getLocale: () => string;
  log: Pick<ShellLog, 'info'>;
}

/** Answers the page's questions about past releases. */
export function defineReleaseNotes({ ipc, basePath, applicationName, getLocale, log }: Parameters): void {
  if (basePath) log.info(`releaseNotesBasePath: ${basePath}`);
  const reader = basePath
    ? {
        getReleaseNotes: resolveGetReleaseNotes({ basePath, log }),
        getFeatureTourReleases: resolveGetFeatureTourReleases({ basePath, log }),
      }
    : undefined;

  ipc.handlePageRequest(RELEASE_NOTES_REQUESTED, async (request) => {
    if (!reader) throw new Error(`Release notes are not available for ${applicationName}`);
    // Nothing but a literal true counts; a truthy value such as "yes" leaves the preview notes
    // out.
    const { isPreview } = (request ?? {}) as Record<string, unknown>;
    // The locale is asked for on each request, so a change of language shows in the next answer.
    return reader.getReleaseNotes({ ...readRange(request), isPreview: isPreview === true, locale: getLocale() });
  });
  ipc.handlePageRequest(FEATURE_TOUR_RELEASES_REQUESTED, async (request) => {
    if (!reader) throw new Error(`Feature tour releases are not available for ${applicationName}`);
    return reader.getFeatureTourReleases(readRange(request));
  });
}

function readRange(request: unknown): VersionRange {
  const { from, to } = (request ?? {}) as Record<string, unknown>;
  return { from: readVersion(from), to: readVersion(to) };
}

function readVersion(value: unknown): SemanticVersion | undefined {
  // An absent end leaves the range open on that side. A present one must have all three numbers:
  // "4" for `major` throws.
  if (value == null) return undefined;
  const { major, minor, revision } = value as Record<string, unknown>;
  if (typeof major !== 'number' || typeof minor !== 'number' || typeof revision !== 'number')
    throw new Error('A range of releases needs versions as numbers');
  return { major, minor, revision };
}
