/*
 * Turns navigation, clicks and keys into control messages and hands them to the WebRTC connection
 * that carries them to the remote browser. Every sending method ends in one private `send`, and
 * the connection drops the message unless its channel is open, so input counts only after a
 * successful connect. The same channel brings messages back, among them the news that another
 * client took over. The controller itself holds nothing but the connection.
 */
import type { AbortableRequest } from '@pelora/async';

import { readFields } from '../failures';
import { WebRTCConnection, type RemoteBrowserSignalingApi } from './WebRTCConnection';

/**
 * Each modifier has a bit of its own, so a set of them fits in one number.
 */
const MODIFIER_BITS = { Alt: 1, Control: 2, Meta: 4, Shift: 8 };

export type KeyModifier = keyof typeof MODIFIER_BITS;
export type RemoteKey = { key: string; code: string; text?: string; modifiers?: readonly KeyModifier[] };

export type RemoteBrowserControlMessage =
  | { type: 'navigate'; url: string }
  | {
      type: 'mouse';
      mouseEvent: {
        type: 'mousePressed' | 'mouseReleased';
        x: number;
        y: number;
        button: 'left';
        clickCount: 1;
        modifiers: number;
      };
    }
  | {
      type: 'keyboard';
      keyEvent:
        | { type: 'keyDown' | 'keyUp'; key: string; code: string; text: string; autoRepeat: false; modifiers: number }
        | { type: 'char'; text: string };
    };

/**
 * Joined with OR, so a repeated modifier does no harm: Shift, Shift, Control gives 8 | 8 | 2 = 10,
 * where a sum would give 18. No modifiers give 0.
 */
const toMask = (modifiers: readonly KeyModifier[] = []) =>
  modifiers.reduce((mask, name) => mask | MODIFIER_BITS[name], 0);

/** Steers a browser that runs on the server's side. */
export class RemoteBrowserController {
  private readonly connection: WebRTCConnection;

  constructor({ connection }: { connection: WebRTCConnection }) {
    this.connection = connection;
  }

  connect(): AbortableRequest<MediaStream> {
    // The abort is a full disconnect: it also drops the message listeners, which then have to be
    // added again before another connect.
    return { promise: this.connection.connect(), abort: () => this.disconnect() };
  }

  disconnect(): void {
    this.connection.disconnect();
  }

  /** Another moderator has taken control. */
  onReplacedByAnotherAdmin(callback: () => void): () => void {
    return this.connection.onMessage((message) => {
      // Messages come as unknown values, even plain text, so the fields are read with care. Both
      // have to match: a disconnect with the reason "timeout" is passed over.
      const { type, reason } = readFields(message);
      if (type === 'disconnected' && reason === 'replaced_by_another_client') callback();
    });
  }

  sendBack(): void {
    // History steps and the reload travel as `navigate` messages too, with a bare word in place of
    // an address.
    this.sendURL('back');
  }

  sendForward(): void {
    this.sendURL('forward');
  }

  sendReload(): void {
    this.sendURL('reload');
  }

  sendURL(url: string): void {
    this.send({ type: 'navigate', url });
  }

  sendMouseClick({ x, y, modifiers }: { x: number; y: number; modifiers?: readonly KeyModifier[] }): void {
    // A click is two messages with the same place and modifiers, the press before the release.
    for (const type of ['mousePressed', 'mouseReleased'] as const) {
      this.send({
        type: 'mouse',
        mouseEvent: { type, x, y, button: 'left', clickCount: 1, modifiers: toMask(modifiers) },
      });
    }
  }

  sendKeydown(key: RemoteKey): void {
    this.sendKey('keyDown', key);
  }

  sendKeyup(key: RemoteKey): void {
    this.sendKey('keyUp', key);
  }

  sendChar(text: string): void {
    this.send({ type: 'keyboard', keyEvent: { type: 'char', text } });
  }

  private sendKey(type: 'keyDown' | 'keyUp', { key, code, text = '', modifiers }: RemoteKey): void {
    this.send({
      type: 'keyboard',
      keyEvent: { type, key, code, text, autoRepeat: false, modifiers: toMask(modifiers) },
    });
  }

  private send(message: RemoteBrowserControlMessage): void {
    this.connection.sendMessage(message);
  }
}

export function createRemoteBrowserController(signalingApi: RemoteBrowserSignalingApi): RemoteBrowserController {
  return new RemoteBrowserController({ connection: new WebRTCConnection({ signalingApi }) });
}
