/** Addresses of what the processor's workers run. */
export type VideoProcessorAssets = {
  workerTimersPath: string;
  workerPath: string;
  /** The segmentation model, a TensorFlow Lite file. */
  modelPath: string;
  /** The model's runtime. */
  wasmPath: string;
};

/** Completes the addresses with those of the files that come with this package. */
export async function resolveVideoProcessorAssets(
  paths: Partial<VideoProcessorAssets> = {},
): Promise<VideoProcessorAssets> {
  const { workerTimersPath, workerPath, modelPath, wasmPath } = paths;
  if (workerTimersPath && workerPath && modelPath && wasmPath)
    return { workerTimersPath, workerPath, modelPath, wasmPath };
  const { default: defaults } = await import('./defaultAssets');
  return {
    workerTimersPath: workerTimersPath ?? defaults.workerTimersPath,
    workerPath: workerPath ?? defaults.workerPath,
    modelPath: modelPath ?? defaults.modelPath,
    wasmPath: wasmPath ?? defaults.wasmPath,
  };
}
