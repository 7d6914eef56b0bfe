import type { Cause } from './constants';
import type { IncomingRequest, IncomingResponse } from './messages/incomingMessage';
import type { OutgoingRequest } from './messages/outgoingRequest';

/** Who brought an event about. "system" is neither party: the network, or this user agent itself. */
export type Originator = 'local' | 'remote' | 'system';

/** How a call ended. `message` is the SIP message that ended it, when there was one. */
export type CallEndEvent = {
  originator: Originator;
  message: IncomingRequest | IncomingResponse | null;
  cause: Cause;
};

/** An SDP about to be used. The session takes the value that `sdp` has after all listeners have run. */
export type SdpEvent = { originator: Originator; type: 'offer' | 'answer'; sdp: string };

export type MediaKinds = { audio: boolean; video: boolean };

/** `Info` and `Dtmf` are the session's own classes, which this floor doesn't know. */
export type CallSessionEvents<Info = unknown, Dtmf = unknown> = {
  peerconnection: [event: { peerconnection: RTCPeerConnection }];
  connecting: [event: { request: OutgoingRequest | IncomingRequest }];
  sending: [event: { request: OutgoingRequest }];
  progress: [event: { originator: Originator; response: IncomingResponse | null }];
  accepted: [event: { originator: Originator; response: IncomingResponse | null }];
  confirmed: [event: { originator: Originator; ack: IncomingRequest | OutgoingRequest | null }];
  ended: [event: CallEndEvent];
  failed: [event: CallEndEvent];
  /** Like `failed`, but before the session lets go of its resources. For the library's own modules. */
  _failed: [event: CallEndEvent];
  hold: [event: { originator: Originator }];
  unhold: [event: { originator: Originator }];
  muted: [event: MediaKinds];
  unmuted: [event: MediaKinds];
  newInfo: [event: { originator: Originator; info: Info; request?: IncomingRequest }];
  newDTMF: [event: { originator: Originator; dtmf: Dtmf; request?: IncomingRequest }];
  reinvite: [event: { request: IncomingRequest; callback?: () => void; reject: (options?: RejectOptions) => void }];
  update: [event: { request: IncomingRequest; callback?: () => void; reject: (options?: RejectOptions) => void }];
  refer: [event: { request: IncomingRequest; accept: (...options: never[]) => unknown; reject: () => void }];
  replaces: [event: { request: IncomingRequest; accept: (...options: never[]) => unknown; reject: () => void }];
  sdp: [event: SdpEvent];
  icecandidate: [event: { candidate: RTCIceCandidate; ready: () => void }];
  getusermediafailed: [error: unknown];
  'peerconnection:createofferfailed': [error: unknown];
  'peerconnection:createanswerfailed': [error: unknown];
  'peerconnection:setlocaldescriptionfailed': [error: unknown];
  'peerconnection:setremotedescriptionfailed': [error: unknown];
};

type RejectOptions = { status_code?: number; reason_phrase?: string; extraHeaders?: string[] };

/** What the user agent asks of a call session. */
export interface CallSession {
  /** Outgoing: Call-ID and local From tag. Incoming: Call-ID and the From tag of the INVITE. */
  readonly id: string | null;
  isEnded(): boolean;
  /** Takes a new INVITE, of which the server transaction has already sent 100. */
  init_incoming(request: IncomingRequest): void;
  /** Takes the CANCEL of its INVITE, or an INVITE that names this call in Replaces. Its dialog hands on the rest. */
  receiveRequest(request: IncomingRequest): void;
  /**
   * The user agent is being stopped. Tells the other side (CANCEL, refusal or BYE) and ends the call as "system" with
   * "Connection Error", since a call that ends as "local" counts as hung up and isn't dialled again.
   */
  handleUserAgentStop(): void;
}

/** What the user agent asks of a dialog. */
export interface RegisteredDialog {
  /** Its text form is Call-ID, local tag and remote tag, joined without separator. */
  readonly id: { toString(): string };
  readonly owner: CallSession;
  receiveRequest(request: IncomingRequest): void;
}
