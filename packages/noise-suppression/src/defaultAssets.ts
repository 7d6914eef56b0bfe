// oxlint-disable import/default -- the bundler makes these modules: each is the address of a script that it built
import dtln from './worklets/noiseSuppressorWorkletDtln?worker&url';
import rnnoise from './worklets/noiseSuppressorWorkletRnnoise?worker&url';

/** Addresses of the worklet scripts, each with all that it needs inside: a worklet can load nothing by itself. */
export default { rnnoise, dtln };
