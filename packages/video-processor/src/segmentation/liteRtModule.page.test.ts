/*
 * Runs the real model once on a drawn person and measures how much of its mask is right. The 320 x
 * 180 picture is sampled into the 256 x 192 input by nearest pixel, and the same mapping finds the
 * silhouette's answer for each mask pixel. The model is loaded before the tensors are filled and
 * run.
 */
import { expect, test } from 'vitest';

import { resolveVideoProcessorAssets } from '../assets';
import { createCamera, createSilhouette, HEIGHT, WIDTH } from '../testing/camera';
import { createLiteRtModule } from './liteRtModule';

test('the model finds the person in a picture of another shape than its own', async () => {
  const { wasmPath, modelPath } = await resolveVideoProcessorAssets();
  const module = await createLiteRtModule(wasmPath, () => {});
  const file = new Uint8Array(await (await fetch(modelPath)).arrayBuffer());
  module.HEAPU8.set(file, module._getModelBufferMemoryOffset());
  module._loadModel(file.byteLength, 1);

  const camera = createCamera();
  camera.stop();
  /** Place of the camera's pixel that the model sees here. */
  const getSource = (pixel: number) =>
    Math.floor((Math.floor(pixel / 256) * HEIGHT) / 192) * WIDTH + Math.floor(((pixel % 256) * WIDTH) / 256);
  const input = module._getInputMemoryOffset(0) / 4;
  const output = module._getOutputMemoryOffset(0) / 4;
  const pixels = Array.from({ length: 256 * 192 }, (_, pixel) => pixel);
  // The fourth number of each pixel stays 0, since the resizing on the way in takes only three.
  for (const pixel of pixels)
    for (const channel of [0, 1, 2])
      module.HEAPF32[input + pixel * 4 + channel] = camera.picture.data[getSource(pixel) * 4 + channel]! / 255;
  module._runInference();

  const silhouette = createSilhouette();
  const right = pixels.filter((pixel) => module.HEAPF32[output + pixel]! > 0.5 === silhouette[getSource(pixel)]);
  expect(right.length / pixels.length).toBeGreaterThan(0.98);
});
