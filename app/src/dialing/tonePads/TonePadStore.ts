/*
 * Gathers pressed keys in observable state and plays them one after another once "#" arrives.
 * After "1", "2" and "#", the keys "12#" are split into three tones, so the "#" is sounded too.
 * Destroying the store cancels the tones and makes canRunTask answer false.
 */
import type { TonalProcessor } from '@pelora/audio-utils';
import { createDebugLogger } from '@pelora/features';
import { connectorTools } from '@pelora/voxlane';
import { observable, runInAction } from 'mobx';

export const DTMF_SEND_KEY = '#';

const debug = createDebugLogger('DTMFDialPad: useSendValue');

/** Collects keys until "#", and then plays them all into the sound that the call sends. */
export class TonePadStore {
  readonly state = observable({ keys: '', isSending: false });
  private isOpen = true;

  constructor(private readonly tonalProcessor: Pick<TonalProcessor, 'playTone' | 'cancel'>) {}

  press = (key: string): void =>
    runInAction(() => {
      this.state.keys += key;
      // The key is appended first, so send already finds the "#" in the keys.
      if (key === DTMF_SEND_KEY) void this.send();
    });

  clear = (): void => runInAction(() => void (this.state.keys = ''));

  destroy(): void {
    this.isOpen = false;
    this.tonalProcessor.cancel();
  }

  private async send(): Promise<void> {
    this.state.isSending = true;
    const { errors } = await connectorTools.sendDtmfAccumulated({
      accumulatedKeys: this.state.keys.split(''),
      sendKey: (key) => this.tonalProcessor.playTone(key),
      canRunTask: () => this.isOpen,
    });
    if (this.isOpen && errors.length > 0) debug('error', errors[0]);
    // Runs after failures as well, so the pad becomes usable again and the next entry starts
    // empty.
    runInAction(() => Object.assign(this.state, { keys: '', isSending: false }));
  }
}
