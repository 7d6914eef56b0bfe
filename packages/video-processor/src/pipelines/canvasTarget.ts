/*
 * Pairs a canvas with a resizer, which reads the frames' pixels for the segmentation, and a
 * renderer, which draws the segmented frames onto that canvas. A frame goes out through
 * getResizedFrame and comes back with its mask to drawFrame, after which its buffers can be
 * returned to the resizer. The two concrete targets differ in their canvas and in how the picture
 * leaves it: as a VideoFrame made on demand, or through a captured track.
 */
import { GpuResizer, type ReturnedFrameBuffers } from '../gpu/gpuResizer';
import { SegmentationRenderer, type FramePicture } from '../gpu/segmentationRenderer';
import type { SegmentationRequest, SegmentedFrame } from '../records';

type ProcessSizeKey = '192x256';

/** The key names the rows first. */
const SEGMENTATION_SIZES = { '192x256': { width: 256, height: 192 } } as const;

/**
 * The times are passed on as they come, in the caller's unit: microseconds from a VideoFrame,
 * milliseconds from the timer pipeline.
 */
type FrameToResize = {
  videoFrame: VideoFrame | HTMLVideoElement;
  processSizeKey: ProcessSizeKey;
  timestamp: number;
  duration: number;
};

/** A canvas on which the processed picture appears, with all that reads and draws frames for it. */
abstract class CanvasTarget<Canvas extends OffscreenCanvas | HTMLCanvasElement> {
  protected readonly canvasTarget: Canvas;
  private readonly resizer: GpuResizer;
  private readonly renderer: SegmentationRenderer;

  constructor(size: { width: number; height: number }) {
    // Runs before a subclass's own fields are set, so createCanvasTarget may rely on nothing but
    // its argument. The renderer needs the canvas to exist.
    this.canvasTarget = this.createCanvasTarget(size);
    this.resizer = new GpuResizer();
    this.renderer = new SegmentationRenderer(this.canvasTarget);
  }

  protected abstract createCanvasTarget(size: { width: number; height: number }): Canvas;

  /** The frame's pixels, small and, with `withFull`, in full size too. */
  getResizedFrame(
    { videoFrame, processSizeKey, timestamp, duration }: FrameToResize,
    withFull = true,
  ): SegmentationRequest {
    const { width, height } = SEGMENTATION_SIZES[processSizeKey];
    const times = { timestamp, duration };
    // The full picture's fields are then absent, and the caller must keep the frame itself for the
    // drawing.
    if (!withFull) return { ...describeResized(this.resizer.resize(videoFrame, width, height)), ...times };

    const { width: fullWidth, height: fullHeight } = getFrameSize(videoFrame);
    const { full, resized } = this.resizer.resizeDual({
      source: videoFrame,
      fullWidth,
      fullHeight,
      resizedWidth: width,
      resizedHeight: height,
    });
    return {
      ...describeResized(resized),
      imageBuffer: full.data.buffer,
      imageWidth: full.width,
      imageHeight: full.height,
      ...times,
    };
  }

  returnBuffersToResizer(buffers: ReturnedFrameBuffers): void {
    this.resizer.returnBuffers(buffers);
  }

  drawFrame({
    image,
    segmentationMask,
    resizedImage,
    background,
    blurStrength,
  }: Omit<SegmentedFrame, 'image'> & { image: FramePicture }): void {
    this.renderer.draw({ image, segmentationMask, resizedImage, background, blurStrength });
  }

  close(): void {
    this.resizer.close();
    this.renderer.close();
  }
}

export class OffscreenFrameTarget extends CanvasTarget<OffscreenCanvas> {
  protected createCanvasTarget({ width, height }: { width: number; height: number }): OffscreenCanvas {
    return new OffscreenCanvas(width, height);
  }

  /**
   * Takes what the canvas holds now, so it belongs right after drawFrame, in the same task: the
   * WebGL context isn't asked to preserve its drawing buffer. The caller owns the frame and has to
   * close it.
   */
  createVideoFrame({ timestamp, duration }: { timestamp: number; duration: number }): VideoFrame {
    const { width, height } = this.canvasTarget;
    return new VideoFrame(this.canvasTarget, { timestamp, duration, displayWidth: width, displayHeight: height });
  }
}

/** A track that gives a frame when it is asked to. */
export type RequestableTrack = MediaStreamTrack & { requestFrame(): void };

export class CanvasElementTarget extends CanvasTarget<HTMLCanvasElement> {
  /**
   * Chrome's user agent names Safari as well, so the test below also rules out chrome and android.
   */
  protected createCanvasTarget({ width, height }: { width: number; height: number }): HTMLCanvasElement {
    const canvas = document.createElement('canvas');
    canvas.width = width;
    canvas.height = height;
    // Safari captures nothing from a canvas that is not in the document.
    if (/^(?!.*(chrome|android)).*safari/i.test(navigator.userAgent)) {
      hideElement(canvas);
      document.body.append(canvas);
    }
    return canvas;
  }

  getVideoTrack(): RequestableTrack {
    // At a rate of 0 the stream captures only when asked. The method for asking may sit on the
    // track or on the stream; the returned track offers it either way, and the call does nothing
    // if neither has it.
    const stream = this.canvasTarget.captureStream(0) as MediaStream & { requestFrame?(): void };
    const track: (MediaStreamTrack & Partial<RequestableTrack>) | undefined = stream.getVideoTracks()[0];
    if (!track) throw new Error('The canvas gave no video track');
    return Object.assign(track, { requestFrame: track.requestFrame ?? (() => stream.requestFrame?.()) });
  }

  override close(): void {
    super.close();
    this.canvasTarget.remove();
  }
}

function describeResized({ data, width, height }: ImageData) {
  return { resizedBuffer: data.buffer, resizedWidth: width, resizedHeight: height };
}

/** The picture's own size: that of its element may be another. */
function getFrameSize(frame: VideoFrame | HTMLVideoElement): { width: number; height: number } {
  // A video's videoWidth is 0 until its metadata is loaded; until then the element's own width
  // stands in.
  if ('displayWidth' in frame) return { width: frame.displayWidth, height: frame.displayHeight };
  return { width: frame.videoWidth || frame.width, height: frame.videoHeight || frame.height };
}

function hideElement({ style }: HTMLElement) {
  Object.assign(style, {
    visibility: 'hidden',
    position: 'absolute',
    top: '-99999999px',
    left: '-99999999px',
    zIndex: '-999999',
  });
}
