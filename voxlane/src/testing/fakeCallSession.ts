import type { CallSessionEvents, RTCSession } from '@pelora/telvon';
import { EventEmitter } from 'eventemitter3';

type SentInfo = { contentType: string; headers: readonly string[]; noTerminateWhenError?: boolean };

/**
 * A call session without SIP and media: it notes what it is told to send and says what the test lets it say. Hand it on
 * as `session.asSession()` where a real one is asked for.
 */
export class FakeCallSession extends EventEmitter<CallSessionEvents> {
  readonly infos: SentInfo[] = [];
  readonly tones: { tone: string | number; options?: object }[] = [];
  connection: RTCPeerConnection | null = null;
  isCallEstablished = true;
  /** Set, the next messages fail with it. */
  infoError: Error | undefined;

  asSession(): RTCSession {
    return this as unknown as RTCSession;
  }

  isEstablished(): boolean {
    return this.isCallEstablished;
  }

  sendInfo: RTCSession['sendInfo'] = (contentType, _body, { extraHeaders = [], noTerminateWhenError } = {}) => {
    this.infos.push({ contentType, headers: extraHeaders, noTerminateWhenError });
    return this.infoError ? Promise.reject(this.infoError) : Promise.resolve();
  };

  sendDTMF: RTCSession['sendDTMF'] = (tone, options) => {
    this.tones.push({ tone, options });
    this.emit('newDTMF', { originator: 'local', dtmf: undefined });
  };

  /** Ends the call as the other side would. */
  endRemotely(): void {
    this.isCallEstablished = false;
    this.emit('ended', { originator: 'remote', message: null, cause: 'Terminated' });
  }
}
