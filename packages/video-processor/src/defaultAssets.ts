// oxlint-disable import/default -- the bundler makes these modules: each is the address of a file that it serves
import wasmPath from '@litertjs/core/wasm/litert_wasm_compat_internal.wasm?url';
import modelPath from '@mediapipe/selfie_segmentation/selfie_segmentation_landscape.tflite?url';

import workerPath from './segmentation/worker?worker&url';
import workerTimersPath from './timers/workerTimers?worker&url';

/**
 * The runtime without relaxed SIMD is as fast for this model and runs in more browsers. The model is the one for wide
 * pictures: it takes half the time of the square one.
 */
export default { workerTimersPath, workerPath, modelPath, wasmPath };
