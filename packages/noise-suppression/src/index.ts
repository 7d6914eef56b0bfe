export { NoiseSuppressorEffect, type NoiseSuppressorOptions, type WorkletUrl } from './noiseSuppressorEffect';
export { NoiseSuppressorRnnoise } from './noiseSuppressorRnnoise';

/** Addresses of the worklet scripts, for a caller that sets up its own audio graph. */
export const loadDefaultAssets = async () => (await import('./defaultAssets')).default;
