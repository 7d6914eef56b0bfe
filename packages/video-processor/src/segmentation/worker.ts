/*
 * Connects the segmentation to the worker's messages, with the real runtime, fetched model files
 * and transferred replies.
 */
import { workerScope } from '../workerScope';
import { createLiteRtModule } from './liteRtModule';
import type { SegmentationCommand } from './messages';
import { SegmentationWorker } from './segmentationWorker';

const worker = new SegmentationWorker({
  createModule: createLiteRtModule,
  async loadModelFile(modelPath) {
    const response = await fetch(modelPath);
    // `fetch` also resolves for a status such as 404, whose body would otherwise be loaded as a
    // model.
    if (!response.ok) throw new Error(`The segmentation model could not be loaded: ${response.status}`);
    return new Uint8Array(await response.arrayBuffer());
  },
  post: (reply, transfer) => workerScope.postMessage(reply, transfer),
});
workerScope.addEventListener('message', ({ data }: MessageEvent<SegmentationCommand>) => {
  void worker.handleMessage(data);
});
