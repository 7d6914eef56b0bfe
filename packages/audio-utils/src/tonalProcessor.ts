import { CancelableRequest } from '@pelora/async';

import type { AudioProcessorTarget } from './audioProcessor';
import { audioUtilsLogger } from './logger';
import { playTone } from './playTone';

const log = audioUtilsLogger.extend('TonalProcessor');

export type TonalProcessorOptions = AudioProcessorTarget & { soundDurationInMilliseconds?: number };

/** Plays key tones, one at a time, into what a call sends. */
export class TonalProcessor {
  private stopTone = () => {};
  private readonly request: CancelableRequest<[tone: string], void>;

  constructor({ audioContext, mediaStreamDestination, soundDurationInMilliseconds = 500 }: TonalProcessorOptions) {
    const play = (tone: string) =>
      new Promise<void>((onEnd) => {
        const destination = mediaStreamDestination;
        this.stopTone = playTone({ tone, audioContext, soundDurationInMilliseconds, destination, onEnd });
      });
    this.request = new CancelableRequest(play, {
      moduleName: 'TonalProcessor',
      afterCancelRequest: () => this.stopTone(),
    });
  }

  /** Fulfils when the tone has ended. The next tone cuts it short, and then it rejects with the cancel error. */
  playTone(tone: string): Promise<void> {
    log('play');
    return this.request.request(tone);
  }

  cancel(): void {
    this.request.cancelRequest();
  }
}
