import type { AbortableRequest } from '@pelora/async';
import { type PlayingTone, resolvePlayTone } from '@pelora/audio-utils';
import { createDebugLogger } from '@pelora/features';
import { TimeoutRequester } from '@pelora/timeout-requester';
import { cleanCopied } from '@pelora/utils';
import { connectorTools } from '@pelora/voxlane';
import { observable, runInAction } from 'mobx';

import type { ConnectionState } from '../../connection';
import { isValidPin } from '../../connection-profiles';
import { runConnectionCommand } from '../../shared';
import { DTMF_SEND_KEY } from './TonePadStore';

const PIN_KEY_TONE_VOLUME = 0.3;
/** The server says nothing about a wrong PIN: who still waits after this long may try again. */
const PIN_SENT_CHECK_DELAY = 1000;

const debug = createDebugLogger('requestSendPin');

/** The PIN that a waiting room asks for. It goes to the server key by key, as messages and not as sound. */
export class PinPadStore {
  readonly state = observable({ value: '', isSending: false });
  private readonly check = new TimeoutRequester();
  private command: AbortableRequest<void> | undefined;
  private tone: PlayingTone | undefined;
  private isOpen = true;

  constructor(private readonly connection: ConnectionState) {}

  /** What can't become a PIN is passed over. */
  offer = (text: string): void => {
    const value = cleanCopied(text);
    const isComplete = value.endsWith(DTMF_SEND_KEY);
    if (!isComplete && value !== '' && !isValidPin(value)) return;
    this.update({ value });
    if (isComplete) void this.send();
  };

  press = (key: string): void => {
    this.tone?.stop();
    this.tone = resolvePlayTone(key, PIN_KEY_TONE_VOLUME)();
    this.offer(this.state.value + key);
  };

  send = async (): Promise<void> => {
    const { value, isSending } = this.state;
    if (isSending) return;
    debug('onSending');
    this.update({ isSending: true });
    const { errors } = await connectorTools.sendDtmfAccumulated({
      accumulatedKeys: (value.endsWith(DTMF_SEND_KEY) ? value : value + DTMF_SEND_KEY).split(''),
      sendKey: (key) => {
        this.command = runConnectionCommand(this.connection.executableActions.sendDialTone, key);
        return this.command.promise;
      },
      canRunTask: () => this.isOpen,
    });
    if (!this.isOpen) return;
    // An error may name its key.
    if (errors.length > 0) debug('error', { unsentKeys: errors.length });
    this.update({ value: '' });
    this.check.request(() => this.update({ isSending: this.connection.state.hasCallActive() }), PIN_SENT_CHECK_DELAY);
  };

  destroy(): void {
    this.isOpen = false;
    this.tone?.stop();
    this.command?.abort();
    this.check.cancelRequest();
  }

  private update(change: Partial<PinPadStore['state']>): void {
    runInAction(() => Object.assign(this.state, change));
  }
}
