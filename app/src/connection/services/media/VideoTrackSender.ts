/*
 * Wraps each track in a stream of its own and passes it to the facade. Sends go through one
 * promise stack and one cancelable request; `cancel` stops both.
 */
import { CancelableRequest, isNotActualError, stackPromises } from '@pelora/async';
import { noop } from '@pelora/utils';
import type { SipConnectorFacade } from '@pelora/voxlane';

import type { VideoTrackParameters } from '../../contracts';

/** Replaces the picture that the call sends, one track after the other. */
export class VideoTrackSender {
  private readonly stack = stackPromises();
  private readonly replacement = new CancelableRequest(
    ({ videoTrack, isDetail, contentHint, forceRenegotiation = false }: VideoTrackParameters) =>
      this.facade.replaceMediaStream(new MediaStream([videoTrack]), {
        addMissing: true,
        deleteExisting: false,
        contentHint: contentHint ?? (isDetail ? 'detail' : undefined),
        degradationPreference: isDetail ? 'maintain-resolution' : undefined,
        forceRenegotiation,
      }),
  );

  constructor(private readonly facade: Pick<SipConnectorFacade, 'replaceMediaStream'>) {}

  /** `onSent` runs when this very track has been taken. */
  async send(parameters: VideoTrackParameters, onSent: () => void): Promise<void> {
    try {
      // A failed replacement ends here without an error and without `onSent`, so a resolved `send`
      // doesn't mean that the track was taken.
      await this.stack.run(() => this.replacement.request(parameters).then(onSent, noop));
    } catch (error) {
      // An error that is no longer actual is dropped; others reach the caller.
      if (!isNotActualError(error)) throw error;
    }
  }

  cancel(): void {
    this.stack.stop();
    this.replacement.cancelRequest();
  }
}
