/*
 * Checks which of a background video's four sizes is picked for a camera's width; a missing width
 * counts as 720.
 */
import { expect, test } from 'vitest';

import { getBackgroundVideoSource } from './backgroundSource';

test.each([
  [1920, '1080p'],
  [1280, '1080p'],
  [960, '720p'],
  [undefined, '720p'],
  [640, '360p'],
  [352, 'CIF'],
])('behind a camera %s wide plays the video for %s', (width, name) => {
  const video = { CIF: 'CIF', '360p': '360p', '720p': '720p', '1080p': '1080p' };
  expect(getBackgroundVideoSource(video, width)).toBe(name);
});
