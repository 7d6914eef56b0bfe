/*
 * Checks the built-in videos in a real page, first each file by itself and then two of them inside
 * a running call. The second test judges the colour that is sent, so it covers the whole way from
 * the selecting actions to the outgoing picture.
 */
import { expect, test } from 'vitest';

import { inventDevices } from '../testing/inventDevices';
import { startMediaDevices } from '../testing/startMediaDevices';
import type { VideoBackgroundSource } from '../contracts';
import { backgroundVideoCatalog } from './backgroundVideoCatalog';

/** The built page has these files beside it; a test finds them in the source tree. */
const locate = (path: string) => `/app/public/${path}`;
const HEIGHTS = { CIF: 288, '360p': 360, '720p': 720, '1080p': 1080 };

test.each(backgroundVideoCatalog)('$id has its preview and a video of each size', async (source) => {
  await Object.assign(new Image(), { src: locate(source.previewSrc) }).decode();
  for (const size of ['CIF', '360p', '720p', '1080p'] as const) {
    const video = Object.assign(document.createElement('video'), { src: locate(source[size]) });
    await new Promise((resolve, reject) => {
      video.addEventListener('loadeddata', resolve);
      // A media element reports a bad file by an event and throws nothing, so without this the
      // promise would hang until the timeout.
      video.addEventListener('error', () => reject(new Error(`${source[size]} can't be played`)));
    });
    expect(video.videoHeight).toBe(HEIGHTS[size]);
  }
});

test('the chosen built-in video is what a call sends behind the user', { timeout: 180_000 }, async () => {
  await inventDevices();
  // The CIF address alone is redirected, as the test selects that resolution before it calls.
  const videoBackgroundSources = backgroundVideoCatalog.map((source): VideoBackgroundSource => ({
    ...source,
    CIF: locate(source.CIF),
  }));
  const { actions, call, sentColor } = await startMediaDevices({ initialState: { videoBackgroundSources } });
  /** The camera is green, and the avatar has a name of its own. */
  const tint = () => {
    const [red = 0, green = 0, blue = 0] = sentColor().match(/\d+/g)?.map(Number) ?? [];
    // rgb(20, 90, 160) is 'blue', as 160 > 90 and 90 > 60. Green rgb(0, 200, 0) passes neither
    // check and gives 'other'.
    if (blue > green && green > red + 40) return 'blue';
    return red > green && green > blue ? 'warm' : 'other';
  };
  actions.selectVideoResolution.execute('CIF');
  actions.selectVideoBackgroundSource.execute('abstractionBlue');
  actions.setVideoBackgroundMode.execute('video');
  await call();
  await expect.poll(tint, { timeout: 60_000 }).toBe('blue');
  actions.selectVideoBackgroundSource.execute('fireplace');
  await expect.poll(tint, { timeout: 60_000 }).toBe('warm');
});
