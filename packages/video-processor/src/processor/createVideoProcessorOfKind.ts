/*
 * Builds the processor that segments in a worker and gives it the pipeline this browser can run.
 * Insertable streams are tried first, then the canvas driven by timers.
 */
import type { VideoProcessorAssets } from '../assets';
import { isInsertableStreamsSupported, isWorkerPipelineSupported } from '../insertableStreams';
import { InsertableStreamsPipeline } from '../pipelines/insertableStreamsPipeline';
import { TimerCanvasPipeline } from '../pipelines/timerCanvasPipeline';
import type { PipelineClass } from '../records';
import type { VideoProcessor } from '../videoProcessor';
import { WorkerSegmentationProcessor } from './workerSegmentationProcessor';

export default function createVideoProcessorOfKind(paths: VideoProcessorAssets): VideoProcessor {
  return new WorkerSegmentationProcessor(paths, resolveVideoPipeline());
}

function resolveVideoPipeline(): PipelineClass {
  if (isInsertableStreamsSupported()) return InsertableStreamsPipeline;
  if (isWorkerPipelineSupported()) return TimerCanvasPipeline;
  // Thrown while the processor is being built, so the caller learns of it before any `start`.
  throw new Error('Unsupported');
}
