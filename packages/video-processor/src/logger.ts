import { createDebugChannel } from '@pelora/features';

export const videoProcessorLogger = createDebugChannel('@pelora/video-processor');

/** The segmentation worker has no channels of its own, so it is told at its start whether to write. */
export const isVideoProcessorDebugEnabled = (): boolean => videoProcessorLogger.enabled;
