// Reading and making a video track frame by frame. The type library doesn't know these yet.

interface TrackProcessor {
  readonly readable: ReadableStream<VideoFrame>;
}

export interface TrackGenerator extends MediaStreamTrack {
  readonly writable: WritableStream<VideoFrame>;
}

type InsertableStreams = {
  MediaStreamTrackProcessor: new (options: { track: MediaStreamTrack; maxBufferSize?: number }) => TrackProcessor;
  MediaStreamTrackGenerator: new (options: { kind: 'video' }) => TrackGenerator;
};

const streams = globalThis as unknown as InsertableStreams;

export function isInsertableStreamsSupported(): boolean {
  return ['OffscreenCanvas', 'MediaStreamTrackProcessor', 'MediaStreamTrackGenerator'].every(
    (name) => name in globalThis,
  );
}

export function isWorkerPipelineSupported(): boolean {
  return 'Worker' in globalThis && 'OffscreenCanvas' in globalThis;
}

/** Keeps one frame at most: who reads late gets the newest, not a queue of old ones. */
export function readFrames(track: MediaStreamTrack): ReadableStreamDefaultReader<VideoFrame> {
  return new streams.MediaStreamTrackProcessor({ track, maxBufferSize: 1 }).readable.getReader();
}

export const createTrackGenerator = (): TrackGenerator => new streams.MediaStreamTrackGenerator({ kind: 'video' });
