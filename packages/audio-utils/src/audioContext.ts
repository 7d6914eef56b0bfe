import { TimeoutRequester } from '@pelora/timeout-requester';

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

/** Time for the system to find another output. */
export const FAILURE_PAUSE = 3000;

/** A context whose output fails stands still, with all that it mixes, though none of that may be meant for the output. */
export function resumeAfterFailure(audioContext: AudioContext, shouldRun = () => true): void {
  const pause = new TimeoutRequester();
  const resume = () => {
    if (!shouldRun()) return;
    audioContext.resume().catch((error: unknown) => log('resume after a failure: error', error));
  };
  audioContext.addEventListener('error', () => pause.request(resume, FAILURE_PAUSE));
}
