/*
 * Holds the fixed table of video resolutions and narrows it to what a camera track can deliver.
 * Ids tie the parts together: a lookup by id gives undefined or throws when nothing matches, and
 * the converters at the end turn an entry into the shapes used for option lists and for screen
 * sharing.
 */
import type { ResolutionOption, ShareResolution, VideoResolution } from '../contracts';

export const VIDEO_RESOLUTION_AUTO = 'auto';

export const VIDEO_RESOLUTIONS: readonly VideoResolution[] = [
  { id: VIDEO_RESOLUTION_AUTO, width: 1280, height: 720, aspectRatio: 16 / 9, token: { id: 'resolutionAuto' } },
  { id: 'CIF', width: 352, height: 288, aspectRatio: 4 / 3, token: { id: 'lowResolutionCIF' } },
  { id: '360p', width: 640, height: 360, aspectRatio: 16 / 9, token: { id: 'averageResolution360p' } },
  { id: '720p', width: 1280, height: 720, aspectRatio: 16 / 9, token: { id: 'highResolution720p' } },
  { id: '1080p', width: 1920, height: 1080, aspectRatio: 16 / 9, token: { id: 'bestResolution1080p' } },
  { id: '4k', width: 4096, height: 2160, aspectRatio: 16 / 9, token: { id: 'bestResolution4k' } },
];

export const hasAutoResolution = ({ id }: { id: string }): boolean => id === VIDEO_RESOLUTION_AUTO;

export const findResolution = (id: string | undefined) => VIDEO_RESOLUTIONS.find((resolution) => resolution.id === id);

/**
 * For callers that can't go on without an entry: an unknown id throws here, where findResolution
 * gives undefined.
 */
export function requireResolution(id: string): VideoResolution {
  const resolution = findResolution(id);
  if (!resolution) throw new Error(`There is no resolution "${id}"`);
  return resolution;
}

/** The resolutions that a camera can deliver; all of them when it doesn't tell. */
function filterResolutionsByCapabilities(capabilities?: MediaTrackCapabilities): readonly VideoResolution[] {
  const maxWidth = capabilities?.width?.max;
  const maxHeight = capabilities?.height?.max;
  if (maxWidth === undefined || maxHeight === undefined) return VIDEO_RESOLUTIONS;
  // Both limits are inclusive, and the automatic entry stays whatever they are. Maxima of 1280 and
  // 720 leave auto, CIF, 360p and 720p; 320 and 240 leave auto alone.
  return VIDEO_RESOLUTIONS.filter(
    (resolution) => hasAutoResolution(resolution) || (resolution.width <= maxWidth && resolution.height <= maxHeight),
  );
}

/** Some browsers' tracks can't be asked for their capabilities. */
export const getTrackResolutions = (track: MediaStreamTrack | undefined) =>
  filterResolutionsByCapabilities(track?.getCapabilities?.());

export const toResolutionOption = ({ id, token }: VideoResolution): ResolutionOption => ({
  id,
  translationId: token.id,
});

/**
 * Everything but the token is kept, so width, height and aspect ratio travel along with the id.
 */
export const toShareResolution = ({ token, ...size }: VideoResolution): ShareResolution => ({
  ...size,
  translationId: token.id,
});
