/*
 * Runs camera frames through the segmentation one at a time and puts the results into a generated
 * track. readFrame takes a frame and asks for its mask through the callback in the options; the
 * answer comes to draw, which paints and writes it and then reads the next frame, so draw keeps
 * the loop going. start sets this off and waits for the first written frame. Once stop has set its
 * flag, later draws and reads return early.
 */
import { deferred } from '@pelora/utils';

import { createTrackGenerator, readFrames, type TrackGenerator } from '../insertableStreams';
import { videoProcessorLogger } from '../logger';
import type { Pipeline, PipelineOptions, SegmentedFrame } from '../records';
import { OffscreenFrameTarget } from './canvasTarget';

/** In microseconds, as all times of a video frame are. */
const DEFAULT_DURATION = Math.round(1_000_000 / 60);

/**
 * Reads the camera track frame by frame and writes the drawn frames into a new track. A frame that is not closed stalls
 * the camera after a few more, so each one is closed whatever happens.
 */
export class InsertableStreamsPipeline implements Pipeline {
  private readonly frameReader: ReadableStreamDefaultReader<VideoFrame>;
  private readonly trackGenerator: TrackGenerator;
  private readonly frameWriter: WritableStreamDefaultWriter<VideoFrame>;
  private readonly drawer: OffscreenFrameTarget;
  /** The drawn frame that is being written. */
  private frame: VideoFrame | undefined;
  /** The camera frame that waits here for its mask, in case only the small copy travels. */
  private sourceFrame: VideoFrame | undefined;
  private sourceFrameId = 0;
  /**
   * Goes out with one request and is then cleared, until draw brings a buffer back.
   */
  private lastSegmentationBuffer: ArrayBuffer | undefined;
  private readonly firstFrame = deferred();
  private isStopped = false;

  constructor(private readonly options: PipelineOptions) {
    const { width = 0, height = 0 } = options.targetVideoTrack.getSettings();
    this.drawer = new OffscreenFrameTarget({ width, height });
    this.frameReader = readFrames(options.targetVideoTrack);
    this.trackGenerator = createTrackGenerator();
    this.frameWriter = this.trackGenerator.writable.getWriter();
  }

  async init(): Promise<void> {}

  async start(): Promise<MediaStreamTrack> {
    await this.readFrame();
    // Resolved once draw has written a frame, so the track isn't handed over while it is still
    // empty.
    await this.firstFrame.promise;
    return this.trackGenerator;
  }

  async draw(segmented: SegmentedFrame): Promise<void> {
    if (this.isStopped) return;
    try {
      this.drawer.drawFrame({ ...segmented, image: this.getSourceImage(segmented) });
    } finally {
      // Needed also when the drawing throws, for instance because the kept frame doesn't match.
      this.closeSourceFrame();
    }

    const { buffersToReturn } = segmented;
    if (buffersToReturn) {
      this.lastSegmentationBuffer = buffersToReturn.segmentationBuffer;
      this.drawer.returnBuffersToResizer(buffersToReturn);
    }
    await this.writeFrame(segmented);
    await this.readFrame();
  }

  async stop(): Promise<void> {
    if (this.isStopped) return;
    // Set before the first await, so a second stop returns at once and a frame that arrives
    // meanwhile is closed and not sent on.
    this.isStopped = true;
    this.closeFrame();
    this.closeSourceFrame();
    // A failure is logged and swallowed so that the steps after it still run.
    await this.frameReader.cancel().catch((error) => videoProcessorLogger('error frameReader.cancel', error));
    await this.frameWriter.close().catch((error) => videoProcessorLogger('error frameWriter.close', error));
    this.trackGenerator.stop();
    this.drawer.close();
  }

  private async readFrame() {
    if (this.isStopped) return;
    const { value: frame } = await this.frameReader.read();
    // The stream has ended or was cancelled, and the loop ends with it.
    if (!frame) return;
    try {
      // The pipeline may have been stopped while the camera made the next frame.
      if (this.isStopped) return;
      if (this.options.supportsResizedOnlyFrames) {
        this.sourceFrame = frame;
        this.sourceFrameId += 1;
      }
      this.requestSegmentation(frame);
    } finally {
      // A kept frame now belongs to draw or stop, which close it. Any other is done with once its
      // pixels have been read.
      if (this.sourceFrame !== frame) frame.close();
    }
  }

  private requestSegmentation(videoFrame: VideoFrame) {
    const { supportsResizedOnlyFrames } = this.options;
    const { timestamp, duration } = videoFrame;
    // A frame's duration may be null; the default is then 16667 microseconds.
    const resized = this.drawer.getResizedFrame(
      { videoFrame, timestamp, duration: duration || DEFAULT_DURATION, processSizeKey: '192x256' },
      !supportsResizedOnlyFrames,
    );
    const previousSegmentationBuffer = this.lastSegmentationBuffer;
    this.lastSegmentationBuffer = undefined;
    this.options.requestSegmentation({
      ...resized,
      previousSegmentationBuffer,
      ...(supportsResizedOnlyFrames && { frameId: this.sourceFrameId }),
    });
  }

  private getSourceImage({ image, frameId, timestamp }: SegmentedFrame): ImageData | VideoFrame {
    const { sourceFrame } = this;
    // The mask must belong to the kept frame. The id rules out an earlier frame; the timestamp
    // also fails when the frame is already closed, as sourceFrame is then undefined.
    const isOwn = frameId === this.sourceFrameId && timestamp === sourceFrame?.timestamp;
    const source = this.options.supportsResizedOnlyFrames ? isOwn && sourceFrame : image;
    if (!source) throw new Error('No matching source frame');
    return source;
  }

  private async writeFrame(times: { timestamp: number; duration: number }) {
    this.frame = this.drawer.createVideoFrame(times);
    try {
      await this.frameWriter.write(this.frame);
      this.firstFrame.resolve();
    } finally {
      // The write has settled by now. If stop has closed the frame in the meantime, closeFrame
      // finds none and does nothing.
      this.closeFrame();
    }
  }

  private closeFrame() {
    this.frame?.close();
    this.frame = undefined;
  }

  private closeSourceFrame() {
    this.sourceFrame?.close();
    this.sourceFrame = undefined;
  }
}
