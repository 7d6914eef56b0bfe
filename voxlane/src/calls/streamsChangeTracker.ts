/*
 * Tells whether the remote streams differ from those announced last, judged by the ids of the main
 * and the contented stream. The check stores nothing, so the caller has to record what it
 * announced.
 */
import type { RemoteStreams } from '../bus/callEvents';

/** Remembers which streams were last announced. */
export class StreamsChangeTracker {
  private lastEmittedStreams: RemoteStreams | undefined;

  hasChanged(streams: RemoteStreams | undefined): boolean {
    const last = this.lastEmittedStreams;
    if (!last || !streams) return last !== streams;
    return last.mainStream?.id !== streams.mainStream?.id || last.contentedStream?.id !== streams.contentedStream?.id;
  }

  updateLastEmittedStreams(streams: RemoteStreams): void {
    this.lastEmittedStreams = streams;
  }

  getLastEmittedStreams(): RemoteStreams | undefined {
    return this.lastEmittedStreams;
  }

  reset(): void {
    this.lastEmittedStreams = undefined;
  }
}
