import { CancelableRequest, runSequentially } from '@pelora/async';

import { createMediaStreamConstraints, type CaptureOptions } from './constraints';
import { mediaStreamLogger } from './logger';

/**
 * Changes live tracks one after another. A track that refuses keeps its settings, and that is no failure. `canGoOn` is
 * asked before each track.
 */
export async function applyStreamConstraints(
  stream: MediaStream,
  options: CaptureOptions,
  canGoOn?: () => boolean,
): Promise<MediaStream> {
  const constraints = createMediaStreamConstraints(options);
  const changes = stream.getTracks().map((track) => async () => {
    const ofKind = constraints[track.kind as 'audio' | 'video'];
    if (typeof ofKind === 'object') await track.applyConstraints(ofKind);
  });
  const { errors } = await runSequentially(changes, canGoOn);
  if (errors.length > 0) mediaStreamLogger('refused constraints', errors);
  return stream;
}

/** One update at a time: the next one cancels the one before it, which then changes no further track. */
export class MediaStreamConstraintsUpdater {
  private currentUpdate = 0;
  private readonly update = new CancelableRequest(
    (stream: MediaStream, constraintOptions: CaptureOptions) => {
      const update = this.currentUpdate;
      return applyStreamConstraints(stream, constraintOptions, () => update === this.currentUpdate);
    },
    {
      moduleName: 'MediaStreamConstraintsUpdater',
      afterCancelRequest: () => {
        this.currentUpdate += 1;
      },
    },
  );

  get requested(): boolean {
    return this.update.requested;
  }

  updateConstraints(stream: MediaStream, constraintOptions: CaptureOptions): Promise<MediaStream> {
    return this.update.request(stream, constraintOptions);
  }

  async updateConstraintsVideoTrack(
    track: MediaStreamTrack,
    constraintOptions: CaptureOptions,
  ): Promise<MediaStreamTrack> {
    await this.updateConstraints(new MediaStream([track]), constraintOptions);
    return track;
  }

  cancelRequest(): void {
    this.update.cancelRequest();
  }
}
