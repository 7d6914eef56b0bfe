/*
 * Draws the base avatar into a video track for each caller, who must stop the stub to end it.
 * Membership in the set decides the track's fate, even when the drawing finishes after the stop.
 */
import { StoreService } from '@pelora/framework';

import { createAvatarFrameGenerator } from '../avatar/createAvatarFrameGenerator';
import { BASE_AVATAR_IMAGE } from '../avatar/ModelAvatar';
import type { MediaContext } from '../store/context';
import { discardTrack } from '../user-media/TrackSlot';

type Stub = { promise: Promise<MediaStreamTrack>; stop(): void };

/** Still pictures for calls whose main video is only a placeholder beside the presentation. */
export class StubVideoTrackService extends StoreService<MediaContext> {
  private readonly stubs = new Set<Stub>();

  start(): Stub {
    if (this.isServiceDestroyed) throw new Error('StubVideoTrackService is disposed');
    const drawn = createAvatarFrameGenerator().requestVideoTrack(BASE_AVATAR_IMAGE);
    const stub: Stub = {
      promise: drawn.then((track) => {
        if (!this.stubs.has(stub)) throw new Error('Stub media stream request is disposed');
        return track;
      }),
      stop: () => {
        // delete() is true just once per stub, so a second stop() does nothing. A failed drawing
        // leaves no track to discard, and its error reaches the caller through the promise.
        if (this.stubs.delete(stub)) drawn.then(discardTrack, () => {});
      },
    };
    this.stubs.add(stub);
    return stub;
  }

  protected override onDispose(): void {
    for (const stub of this.stubs) stub.stop();
  }
}
