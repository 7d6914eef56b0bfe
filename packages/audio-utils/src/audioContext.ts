import { audioUtilsLogger } from './logger';

const log = audioUtilsLogger.extend('createAudioContext');

export function createAudioContext(): AudioContext {
  const audioContext = new AudioContext();
  log('sample rate %d, %s', audioContext.sampleRate, audioContext.state);
  return audioContext;
}

/** Opens a context for what `build` makes in it. If that fails, the context is closed again. */
export function buildInAudioContext<Result>(build: (audioContext: AudioContext) => Result): Result {
  const audioContext = createAudioContext();
  try {
    return build(audioContext);
  } catch (error) {
    audioContext.close().catch((closeError: unknown) => log('close error', closeError));
    throw error;
  }
}
