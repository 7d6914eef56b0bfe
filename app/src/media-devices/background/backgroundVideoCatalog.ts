/*
 * Builds the list of background videos from ids alone, so adding an id promises a folder of that
 * name with a preview and four videos in it.
 */
import type { VideoBackgroundSource } from '../contracts';

const IDS = [
  'abstractionGray',
  'abstractionBlue',
  'fireplace',
  'fog',
  'space',
  'ocean_beach',
  'winter',
  'winter_vacation',
];

/** The built-in videos. Their addresses are relative to the page. */
export const backgroundVideoCatalog: readonly VideoBackgroundSource[] = IDS.map((id) => ({
  id,
  previewSrc: `backgroundVideo/${id}/preview.png`,
  CIF: `backgroundVideo/${id}/CIF.mp4`,
  '360p': `backgroundVideo/${id}/360.mp4`,
  '720p': `backgroundVideo/${id}/720.mp4`,
  '1080p': `backgroundVideo/${id}/1080.mp4`,
}));
