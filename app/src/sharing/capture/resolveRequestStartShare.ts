/*
 * Captures a stream, presents its video track and reports the outcome through callbacks. The
 * generation here spans both steps, while the capture and the presentation each keep their own for
 * the step they do. A newer start or a stop makes an older run end without a report.
 */
import { OperationRelevance } from '@pelora/framework';

import { getSharedVideoTrack } from './getSharedVideoTrack';
import { resolveRequestShareMediaStream } from './resolveRequestShareMediaStream';
import {
  isCanceledStart,
  type PresentationCommands,
  type PresentationStart,
  resolveRequestStartPresentation,
} from './resolveRequestStartPresentation';

type Options = Pick<PresentationStart, 'getActiveRoom' | 'contentHint' | 'degradationPreference'> & {
  /**
   * When false, the stream is only captured, and `onSuccess` follows without a presentation.
   */
  isStartPresentation?: boolean;
  /** From here on the stream is the caller's to end. */
  onSuccessRequestMediaStream?(stream: MediaStream): void;
  onSuccess?(stream: MediaStream): void;
  onFail(error: unknown): void;
};

const NAME = 'resolveRequestStartShare';

/** Captures and presents in one step. */
export function resolveRequestStartShare(commands: PresentationCommands) {
  const capture = resolveRequestShareMediaStream(NAME);
  const presentation = resolveRequestStartPresentation(commands, NAME);
  const generations = new OperationRelevance();

  /** Never rejects. */
  async function start(
    requestShareMediaStream: () => Promise<MediaStream>,
    { isStartPresentation = true, onSuccessRequestMediaStream, onSuccess, onFail, ...parameters }: Options,
    cancelRequestShareMediaStream?: () => void,
  ): Promise<void> {
    const generation = generations.startOperation();
    const { getActiveRoom } = parameters;
    // The new presentation would cancel the old one only after the capture, which can take as long
    // as the user needs to choose.
    presentation.cancel();
    try {
      const stream = await capture.start({ requestShareMediaStream, getActiveRoom, cancelRequestShareMediaStream });
      generations.checkCancellation(generation);
      // Handed over before presenting, so that the caller already holds the stream if the
      // presentation fails.
      onSuccessRequestMediaStream?.(stream);
      if (isStartPresentation) await presentation.start({ ...parameters, videoTrack: getSharedVideoTrack(stream) });
      generations.checkCancellation(generation);
      onSuccess?.(stream);
    } catch (error) {
      // An error thrown by one of the callbacks above is reported here too. Cancelled and outdated
      // runs stay silent.
      if (generations.hasCurrent(generation) && !isCanceledStart(error)) onFail(error);
    }
  }

  function stopCapture(): void {
    // Cancelled first, so that the error of the ended capture isn't reported.
    generations.cancelOperations();
    capture.stop();
  }

  return {
    start,
    stop(): Promise<void> {
      stopCapture();
      return presentation.stop();
    },
    // Unlike `stop`, it sends no stop command: it cancels a pending start and ends the
    // subscriptions.
    dispose(): void {
      stopCapture();
      presentation.dispose();
    },
    presentation,
    onStoppedByServerCommand: presentation.onStoppedByServerCommand,
  };
}
