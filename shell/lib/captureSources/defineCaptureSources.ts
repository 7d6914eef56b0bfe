/*
 * Answers the page's request for screens and windows to share. The options are checked before the
 * platform is asked; its sources then lose the client's own window, found by title, and are cut
 * down to id, name and picture.
 */
import type { CaptureOptions, CaptureSource, ShellPlatform, ShellWindow } from '@pelora/desktop';
import { SOURCES_REQUESTED } from '@pelora/shell-bridge';

import type { OsInfo } from '../../utils/osInfo';
import type { TrustedIpc } from '../createTrustedIpc';

const EMPTY_WINDOW_TITLE = '';

/** Nobody wants to share the client's own window. */
function filterDesktopCapturerSourcesWithoutSelf({
  sources,
  windowTitle = EMPTY_WINDOW_TITLE,
}: {
  sources: CaptureSource[];
  windowTitle?: string;
}): CaptureSource[] {
  // With an empty title there is nothing to tell the client's window by, and the comparison would
  // merely drop sources without a name.
  return windowTitle === EMPTY_WINDOW_TITLE ? sources : sources.filter(({ name }) => name !== windowTitle);
}

const formatSources = (sources: CaptureSource[]) =>
  sources.map(({ id, name, thumbnailDataURL }) => ({ id, name, thumbnailDataURL }));

/** On Linux a source that gives no picture can't be captured, unless no picture was wanted. */
const formatLinuxSources = (sources: CaptureSource[], { thumbnailSize }: CaptureOptions) => {
  // No size at all means that a picture is wanted. 150 by 0 means that none is, just as 0 by 0
  // does.
  const wantsPicture = thumbnailSize === undefined || (thumbnailSize.width > 0 && thumbnailSize.height > 0);
  return formatSources(wantsPicture ? sources.filter(({ thumbnailDataURL }) => thumbnailDataURL !== '') : sources);
};

const resolveFormatSource = ({ isLinux }: Pick<OsInfo, 'isLinux'>) => (isLinux ? formatLinuxSources : formatSources);

interface Parameters {
  platform: Pick<ShellPlatform, 'getCaptureSources'>;
  window: ShellWindow;
  ipc: Pick<TrustedIpc, 'handlePageRequest'>;
  osInfo: Pick<OsInfo, 'isLinux'>;
}

/** Tells the page which screens and windows it can share. */
export function defineCaptureSources({ platform, window, ipc, osInfo }: Parameters): void {
  const formatSource = resolveFormatSource(osInfo);
  ipc.handlePageRequest(SOURCES_REQUESTED, async (options) => {
    if (!isCaptureOptions(options)) throw new Error('Invalid options for the list of screens and windows');
    const windowTitle = window.getTitle();
    const sources = await platform.getCaptureSources(options);
    return formatSource(filterDesktopCapturerSourcesWithoutSelf({ sources, windowTitle }), options);
  });
}

function isCaptureOptions(value: unknown): value is CaptureOptions {
  // Null and undefined become an empty object, which then fails on `types` rather than throwing
  // here.
  const { types, thumbnailSize } = (value ?? {}) as Record<string, unknown>;
  // The zeros serve this check alone. The handler still gets the options without a size, and so
  // expects pictures.
  const { width, height } = (thumbnailSize ?? { width: 0, height: 0 }) as Record<string, unknown>;
  return (
    Array.isArray(types) &&
    types.every((type) => type === 'screen' || type === 'window') &&
    typeof width === 'number' &&
    typeof height === 'number'
  );
}
