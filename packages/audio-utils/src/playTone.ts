import { TimeoutRequester } from '@pelora/timeout-requester';

import { buildInAudioContext } from './audioContext';
import { audioUtilsLogger } from './logger';
import { createToneBuffer } from './tones';

const KEY_TONE_DURATION = 300;

const log = audioUtilsLogger.extend('playTone');
const logKeyTone = audioUtilsLogger.extend('resolvePlayTone');

export type PlayToneOptions = {
  /** A telephone key. One that has no tone fails the call. */
  tone: string;
  /** 0 to 1. */
  volume?: number;
  audioContext: AudioContext;
  soundDurationInMilliseconds: number;
  destination: AudioNode;
  /** Not called when the tone is stopped. */
  onEnd?: () => void;
};

/** Returns the function that stops the tone. */
export function playTone(options: PlayToneOptions): () => void {
  const { tone, volume, audioContext, soundDurationInMilliseconds, destination, onEnd } = options;
  const source = audioContext.createBufferSource();
  source.buffer = createToneBuffer(audioContext, tone, soundDurationInMilliseconds / 1000, volume);
  source.connect(destination);
  source.start();
  log('start');

  const end = new TimeoutRequester();
  end.request(() => {
    source.disconnect();
    onEnd?.();
  }, soundDurationInMilliseconds);
  return () => {
    source.disconnect();
    end.cancelRequest();
  };
}

export type PlayingTone = {
  /** Also closes the audio context that the tone was given: call it even when the tone has ended. */
  stop(): void;
};

/** A function that plays a short key tone to the speakers. */
export function resolvePlayTone(tone: string, volume?: number): () => PlayingTone {
  return () =>
    buildInAudioContext((audioContext) => {
      const stopTone = playTone({
        tone,
        volume,
        audioContext,
        soundDurationInMilliseconds: KEY_TONE_DURATION,
        destination: audioContext.destination,
      });
      return {
        stop() {
          stopTone();
          audioContext.close().catch((error: unknown) => logKeyTone('failed to close audio context - error:', error));
        },
      };
    });
}
