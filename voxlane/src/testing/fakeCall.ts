import { CALL_EVENT_NAMES, type CallEvents } from '../bus/callEvents';
import { EventSet } from '../bus/eventSet';
import { EventsFacade } from '../bus/eventsFacade';
import type { CallPort } from '../connection/callPort';
import { createRequest } from './createRequest';
import { FakeCallSession } from './fakeCallSession';

/** The call manager as the connection sees it. A test starts and ends the call by hand. */
export class FakeCall extends EventsFacade<CallEvents> implements CallPort {
  isCallActive = false;
  requested = false;
  readonly session = new FakeCallSession();
  renegotiations = 0;

  constructor() {
    super(new EventSet(CALL_EVENT_NAMES));
    this.session.on('newDTMF', (event) => this.events.trigger('newDTMF', event));
  }

  getEstablishedRTCSession(): FakeCallSession | undefined {
    return this.isCallActive ? this.session : undefined;
  }

  renegotiateIfPending(): Promise<boolean> {
    this.renegotiations += 1;
    return Promise.resolve(true);
  }

  /** An INFO of the server; `type` is what follows "application/pelora.webrtc.". */
  receiveInfo(type: string, headers: Record<string, string>): void {
    const request = createRequest({ 'Content-Type': `application/pelora.webrtc.${type}`, ...headers });
    this.events.trigger('newInfo', { originator: 'remote', info: undefined, request });
  }

  begin(): void {
    this.isCallActive = true;
    this.events.trigger('call-status-changed', { isCallActive: true });
  }

  /** As if the other side had hung up. */
  end(): void {
    this.isCallActive = false;
    this.events.trigger('ended', { originator: 'remote', message: null, cause: 'Terminated' });
    this.events.trigger('call-status-changed', { isCallActive: false });
  }
}
