import { NoiseSuppressorEffect, type NoiseSuppressorOptions, type WorkletUrl } from './noiseSuppressorEffect';

const loadDefaultWorklet = async () => (await import('./defaultAssets')).default.rnnoise;

/** The effect that the client uses: RNNoise, from this package's own worklet unless told otherwise. */
export class NoiseSuppressorRnnoise extends NoiseSuppressorEffect {
  constructor(
    workletUrl: WorkletUrl = loadDefaultWorklet,
    { processorName = 'NoiseSuppressorRnnoiseWorklet', ...options }: Partial<NoiseSuppressorOptions> = {},
  ) {
    super(workletUrl, { processorName, ...options });
  }
}
