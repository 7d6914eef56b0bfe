export { resolveVideoProcessorAssets, type VideoProcessorAssets } from './assets';
export { cloneTrackAt30Fps } from './cloneTrackAt30Fps';
export { createVideoProcessor } from './createVideoProcessor';
export { isInsertableStreamsSupported, isWorkerPipelineSupported } from './insertableStreams';
export { isVideoProcessorDebugEnabled, videoProcessorLogger } from './logger';
export type { BackgroundImage, BackgroundSource, BackgroundVideo } from './processor/backgroundSource';
export { createVideoElement, releaseVideoElement, type VideoSource } from './videoElement';
export type { VideoProcessor, VideoProcessorStartOptions } from './videoProcessor';
