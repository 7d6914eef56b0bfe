// What the drawing pipelines and the processor hand each other.

/** One camera frame on its way to the segmentation. Its buffers are sent away, not copied. */
export type SegmentationRequest = {
  /** RGBA bytes of the picture as the model sees it. */
  resizedBuffer: ArrayBuffer;
  resizedWidth: number;
  resizedHeight: number;
  /** RGBA bytes of the whole picture, for a pipeline that doesn't keep the camera frame. All three fields or none. */
  imageBuffer?: ArrayBuffer;
  imageWidth?: number;
  imageHeight?: number;
  timestamp: number;
  duration: number;
  /** From 1. Finds the camera frame that the pipeline has kept. */
  frameId?: number;
  /** An earlier mask's buffer, to be used again. */
  previousSegmentationBuffer?: ArrayBuffer;
};

/** Buffers that came back from the worker, for the pipeline's next frames. */
type BuffersToReturn = Pick<
  SegmentationRequest,
  'resizedBuffer' | 'resizedWidth' | 'resizedHeight' | 'imageBuffer' | 'imageWidth' | 'imageHeight'
> & { segmentationBuffer: ArrayBuffer };

/** A camera frame whose person has been found. The pictures are copies: the buffers may leave again at once. */
export type SegmentedFrame = {
  timestamp: number;
  duration: number;
  frameId?: number;
  /** Its alpha says how likely a pixel belongs to the person. */
  segmentationMask: ImageData;
  resizedImage: ImageData;
  image?: ImageData;
  background?: ImageData | VideoFrame;
  blurStrength?: number;
  buffersToReturn?: BuffersToReturn;
};

export type PipelineOptions = {
  targetVideoTrack: MediaStreamTrack;
  /** Answered by a call of `draw`. */
  requestSegmentation(request: SegmentationRequest): void;
  workerTimersPath: string;
  /** The worker needs no full picture, so the camera frame may stay here. */
  supportsResizedOnlyFrames: boolean;
};

/** Carries camera frames through the segmentation into a new track, one at a time. It is started once. */
export interface Pipeline {
  init(): Promise<void>;
  /** Gives the track once it has a picture: whoever sends it before that sends nothing. */
  start(): Promise<MediaStreamTrack>;
  stop(): Promise<void>;
  draw(frame: SegmentedFrame): Promise<void>;
}

export type PipelineClass = new (options: PipelineOptions) => Pipeline;
