import { VideoTileFactory } from '@pelora/clients-ui';
import type { ApplicationFacade } from '@pelora/sdk';

/** The frame of a picture that stands where the application's video positioning puts it. */
export function createVideoPositioningSmart({ state: { videoPositioning } }: ApplicationFacade) {
  if (!videoPositioning) throw new Error('SDK video positioning is unavailable');
  return VideoTileFactory({ store: videoPositioning });
}

export type VideoPositioningSmart = ReturnType<typeof createVideoPositioningSmart>;
export type TileModel = ReturnType<NonNullable<ApplicationFacade['state']['videoPositioning']>['mount']>['state'];
