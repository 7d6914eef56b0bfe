import { CancelableRequest, createCancelError } from '@pelora/async';
import { stopTrack } from '@pelora/mediastream';

type WithTrack = { track?: MediaStreamTrack };

/**
 * Runs one step at a time that answers with the held track or with a new one. A cancelled step ends at its next
 * `checkCancellation`; a new track that it brings all the same is stopped.
 */
export function createTrackStep<Request extends WithTrack>(
  moduleName: string,
  run: (request: Request, checkCancellation: () => void) => Promise<MediaStreamTrack>,
): CancelableRequest<[Request], MediaStreamTrack> {
  let current: Request | undefined;
  return new CancelableRequest(
    (request: Request) => {
      current = request;
      return run(request, () => {
        if (current !== request) throw createCancelError(moduleName);
      });
    },
    {
      moduleName,
      afterCancelRequest(basePromise) {
        const held = current?.track;
        current = undefined;
        const stopLateTrack = (track: MediaStreamTrack) => (track === held ? undefined : stopTrack(track));
        basePromise.then(stopLateTrack).catch(() => {}); // nobody waits for its failure
      },
    },
  );
}

/** An ended track is as good as none: its device was unplugged, or a cancelled step has stopped it. */
export function takeLiveTrack(track: MediaStreamTrack | undefined): MediaStreamTrack | undefined {
  return track?.readyState === 'ended' ? undefined : track;
}
