/*
 * Plays a call session whose other side is in the hands of the test, which decides when it is
 * answered, confirmed, refused or ended. Handlers from the call options are attached on
 * construction, so they hear even the first event. State is changed before an event is emitted,
 * because listeners run at once and may ask for it.
 */
import { IncomingResponse, type UA } from '@pelora/telvon';

import { FakeCallSession } from './fakeCallSession';

export type CallOptions = NonNullable<Parameters<UA['call']>[1]>;

/** A peer connection that only has tracks to receive. */
class FakePeerConnection extends EventTarget {
  receive(track: object, streamId = 'room'): void {
    // The stream is a bare object with an id, so a listener can't read tracks from it.
    this.dispatchEvent(Object.assign(new Event('track'), { track, streams: [{ id: streamId }] }));
  }
}

/** The server's end of a call, of which the connector holds the other one. */
export class FakeServerCall extends FakeCallSession {
  override isCallEstablished = false;
  readonly peerConnection = new FakePeerConnection();
  readonly remote_identity = { display_name: 'Ann_B', uri: { host: 'server.test', user: '700' as string | undefined } };
  answerOptions: CallOptions | undefined;
  endStatus: number | undefined;
  renegotiations = 0;
  confirmBye: (() => void) | undefined;
  private hasEnded = false;

  constructor(readonly options: CallOptions = {}) {
    super();
    for (const [name, handler] of Object.entries(options.eventHandlers ?? {})) {
      // The casts only satisfy the types; each handler is attached under its own name.
      this.on(name as 'ended', handler as () => void);
    }
  }

  /** The peer connection is there as soon as there is something to negotiate. */
  announceConnection(): void {
    this.connection = this.peerConnection as unknown as RTCPeerConnection;
    this.emit('peerconnection', { peerconnection: this.connection });
  }

  /**
   * A call that is answered gets its peer connection only here, whereas `FakeUserAgent` announces
   * it as soon as the call is placed.
   */
  answer(options: CallOptions): void {
    this.answerOptions = options;
    this.announceConnection();
  }

  /** The other side takes the call, or confirms that it was taken. */
  confirm(): void {
    this.isCallEstablished = true;
    this.emit('accepted', { originator: 'remote', response: null });
    this.emit('confirmed', { originator: 'local', ack: null });
  }

  fail(
    cause: 'Address Incomplete' | 'Busy' | 'Canceled' | 'RTP Timeout' | 'Unavailable' = 'Busy',
    originator: 'remote' | 'local' | 'system' = 'remote',
  ): void {
    this.hasEnded = true;
    this.isCallEstablished = false;
    this.emit('failed', { originator, message: null, cause });
  }

  /** Whoever is called presses "Decline". */
  decline(): void {
    this.hasEnded = true;
    // The cause is a general one, so only the 487 on the message tells this end from other SIP
    // failures.
    const message = Object.assign(new IncomingResponse(), { status_code: 487 });
    this.emit('failed', { originator: 'remote', message, cause: 'SIP Failure Code' });
  }

  override endRemotely(): void {
    // Set before the parent emits "ended", or a listener would still get false from `isEnded`.
    this.hasEnded = true;
    super.endRemotely();
  }

  isEnded(): boolean {
    return this.hasEnded;
  }

  async terminateAsync({
    cause = 'Terminated',
    status_code,
    byeEventHandlers,
  }: {
    cause?: 'Canceled' | 'Terminated';
    status_code?: number;
    byeEventHandlers?: { onSuccessResponse?: () => void };
  }): Promise<void> {
    // Chosen before the flag is cleared below: a call that was up ends with "ended", one that was
    // never confirmed with "failed".
    const event = this.isCallEstablished ? 'ended' : 'failed';
    this.endStatus = status_code;
    // Only kept, not called. A test calls `confirmBye` to play the reply to the BYE, and the
    // returned promise doesn't wait for it.
    this.confirmBye = byeEventHandlers?.onSuccessResponse;
    this.hasEnded = true;
    this.isCallEstablished = false;
    this.emit(event, { originator: 'local', message: null, cause });
  }

  async renegotiate(): Promise<boolean> {
    this.renegotiations += 1;
    return true;
  }
}
