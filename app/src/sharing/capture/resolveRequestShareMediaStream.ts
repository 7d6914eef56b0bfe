import { createAbortableRequest } from '@pelora/async';
import { createOperationCanceledError, OperationRelevance } from '@pelora/framework';
import { stopStreamTracks } from '@pelora/mediastream';

export type ShareCapture = {
  requestShareMediaStream(): Promise<MediaStream>;
  getActiveRoom(): string | undefined;
  cancelRequestShareMediaStream?(): void;
};

/** Captures for one room: a stream that comes after a stop, or after a move to another room, is ended and never given out. */
export function resolveRequestShareMediaStream(name: string) {
  const generations = new OperationRelevance();
  let cancelCapture: (() => void) | undefined;

  /** Also after the stream has come: its source may still be watching it. */
  function stop(): void {
    generations.cancelOperations();
    const cancel = cancelCapture;
    cancelCapture = undefined;
    cancel?.();
  }

  function start({ requestShareMediaStream, getActiveRoom, cancelRequestShareMediaStream }: ShareCapture) {
    stop();
    const generation = generations.startOperation();
    const room = getActiveRoom();
    const request = createAbortableRequest(async () => {
      await Promise.resolve();
      generations.checkCancellation(generation);
      const stream = await requestShareMediaStream();
      if (generations.hasCurrent(generation) && getActiveRoom() === room) return stream;
      await stopStreamTracks(stream);
      throw generations.hasCurrent(generation)
        ? new Error('Could not request media stream: room has changed')
        : createOperationCanceledError();
    }, name);
    cancelCapture = () => {
      cancelRequestShareMediaStream?.();
      request.abort();
    };
    return request.promise;
  }

  return { start, stop };
}
