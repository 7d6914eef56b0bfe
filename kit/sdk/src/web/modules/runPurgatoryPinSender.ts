import { isCancelError, type AbortableRequest } from '@pelora/async';
import { createFeatureLogger } from '@pelora/features';

import type { PurgatorySources } from '../../application/facade/variantModules';
import { decodeBase64Text } from '../../preferences/urlParameters';

export type RoomStatus = 'waiting' | 'eligible' | 'mismatch';

const RESET_DELAY = 1000;

const log = createFeatureLogger('PurgatoryAutoConnectionSettings');

interface Ports extends Pick<PurgatorySources, 'requestTone' | 'hasCallActive'> {
  getPin(): string | undefined;
  forgetPin(): void;
  onError(error: unknown): void;
}

/** Keys the PIN in, tone by tone, each time a call comes into the waiting room that it is meant for. */
export function runPurgatoryPinSender({ getPin, forgetPin, requestTone, hasCallActive, onError }: Ports) {
  /** From the first tone until a moment after the last. */
  let sending: { tone?: AbortableRequest<unknown>; timer?: ReturnType<typeof setTimeout> } | undefined;
  let isCallingOut = false;

  /** The call's own code runs in between, and must not end the sender from there. */
  function callOut<Result>(call: () => Result): Result {
    isCallingOut = true;
    try {
      return call();
    } finally {
      isCallingOut = false;
    }
  }

  function returnToWaiting() {
    const { tone, timer } = sending ?? {};
    sending = undefined;
    clearTimeout(timer);
    try {
      callOut(() => tone?.abort());
    } catch (error) {
      log('Failed to abort the active tone on room change', error);
    }
  }

  function finish() {
    sending = undefined;
    try {
      if (!hasCallActive()) forgetPin();
    } catch (error) {
      onError(error);
    }
  }

  async function send(pin: string) {
    const own: typeof sending = {};
    sending = own;
    await Promise.resolve(); // the room may change again in this turn
    try {
      for (const character of `${Number.isNaN(Number(pin)) ? decodeBase64Text(pin) : pin}#`) {
        if (sending !== own) return;
        const tone = callOut(() => requestTone(character));
        own.tone = tone;
        if (sending !== own) callOut(() => tone.abort());
        await tone.promise;
      }
    } catch (error) {
      if (sending === own && !isCancelError(error)) log('Failed to send the PIN sequence', error);
    }
    own.tone = undefined;
    if (sending === own) own.timer = setTimeout(finish, RESET_DELAY);
  }

  return {
    updateRoom(status: RoomStatus, isFirst: boolean) {
      const pin = getPin();
      if (status === 'mismatch') forgetPin();
      if (status !== 'eligible') returnToWaiting();
      else if (!isFirst && !sending && pin) void send(pin);
    },
    dispose() {
      if (isCallingOut) throw new Error('Purgatory auto connection cleanup is reentrant');
      returnToWaiting();
    },
  };
}
