/*
 * Captures one screen or window for a share and tells its owner when that capture ends by itself.
 * A request first cancels the one before it, then asks for the stream and, if it is still the
 * current one, watches it for its end. Cancelling makes a pending request stale and takes the
 * listeners off the last stream, so a later end of that stream isn't reported.
 */
import { createOperationCanceledError, OperationRelevance } from '@pelora/framework';
import { stopStreamTracks } from '@pelora/mediastream';

import type { ScreenShareRequester } from '../../../media-devices';
import type { DesktopSourceType } from '../../contracts';
import type { ShareStreamRequester } from '../model/shareContentMachine';
import type { SizeOfShare } from '../model/values';

type Parameters = {
  sourceId: string;
  typeSourcePresentation: DesktopSourceType;
  screenShare: ScreenShareRequester;
  /** The captured stream has ended: its window was closed, say. */
  onInactive(): void;
};

/**
 * A missing or zero side sets no maximum: 1280 stays 1280, while 0 and undefined both become
 * undefined.
 */
const asMaximum = (pixels = 0) => (pixels > 0 ? pixels : undefined);

/** A screen or a window as the source of a share. */
export class DesktopSourceRequester implements ShareStreamRequester {
  readonly sourceId: string;
  readonly typeSourcePresentation: DesktopSourceType;
  private readonly relevance = new OperationRelevance();
  private endWatch: AbortController | undefined;

  constructor(private readonly parameters: Parameters) {
    this.sourceId = parameters.sourceId;
    this.typeSourcePresentation = parameters.typeSourcePresentation;
  }

  async requestMediaStream({ resolution }: { resolution: SizeOfShare | undefined }): Promise<MediaStream> {
    this.cancelRequestMediaStream();
    const id = this.relevance.startOperation();
    const stream = await this.parameters.screenShare.requestShare({
      sourceId: this.sourceId,
      maxWidth: asMaximum(resolution?.width),
      maxHeight: asMaximum(resolution?.height),
    });
    // The stream may arrive after a cancel. Nobody would receive it then, so its tracks are
    // stopped here before the caller gets the cancellation error.
    if (!this.relevance.hasCurrent(id)) {
      await stopStreamTracks(stream);
      throw createOperationCanceledError();
    }
    this.watchEnd(stream);
    return stream;
  }

  /** Also stops watching the stream that came last. */
  cancelRequestMediaStream(): void {
    this.relevance.cancelOperations();
    this.parameters.screenShare.cancelRequest();
    this.endWatch?.abort();
  }

  private watchEnd(stream: MediaStream): void {
    const watch = new AbortController();
    const { signal } = watch;
    const handleEnd = () => {
      // The stream and its tracks can each report the same end; aborting removes the listeners, so
      // onInactive runs once.
      watch.abort();
      this.parameters.onInactive();
    };
    this.endWatch = watch;
    stream.addEventListener('inactive', handleEnd, { signal });
    for (const track of stream.getTracks()) track.addEventListener('ended', handleEnd, { signal });
  }
}
