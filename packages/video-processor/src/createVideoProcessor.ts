import { resolveVideoProcessorAssets, type VideoProcessorAssets } from './assets';
import type { VideoProcessor } from './videoProcessor';

/** Loads the processor's code with the first call. Fails with "Unsupported" in a browser that can't process video. */
export async function createVideoProcessor(paths?: Partial<VideoProcessorAssets>): Promise<VideoProcessor> {
  const assets = await resolveVideoProcessorAssets(paths);
  const { default: createVideoProcessorOfKind } = await import('./processor/createVideoProcessorOfKind');
  return createVideoProcessorOfKind(assets);
}
