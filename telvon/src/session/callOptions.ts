import type { CallSessionEvents } from '../callSession';
import type { Cause } from '../constants';
import type { DialogRequestHandlers } from '../dialog/dialogRequestSender';
import type { IncomingRequest } from '../messages/incomingMessage';
import type { DTMF } from './dtmf';
import type { Info } from './info';
import type { RTCSession } from './rtcSession';
import type { TransceiverOptions } from './transceivers';

type AskedEvent = { request: IncomingRequest; reject: () => void };

export type SessionEvents = Omit<CallSessionEvents<Info, DTMF>, 'refer' | 'replaces'> & {
  /** `accept` places the call that the other side asks for; false when this call has ended. */
  refer: [
    event: AskedEvent & { accept: (initCallback?: (created: RTCSession) => void, options?: ConnectOptions) => boolean },
  ];
  /** `accept` lets the new call ring, which ends this one when it is answered. */
  replaces: [event: AskedEvent & { accept: (initCallback?: (created: RTCSession) => void) => boolean }];
};
export type SessionEventHandlers = { [Name in keyof SessionEvents]?: (...event: SessionEvents[Name]) => void };

type MediaOptions = TransceiverOptions & {
  extraHeaders?: readonly string[];
  /** Sent in the call and left to the caller afterwards. Without one, the session opens camera and microphone itself. */
  mediaStream?: MediaStream;
  mediaConstraints?: MediaStreamConstraints;
  pcConfig?: RTCConfiguration;
  rtcConstraints?: unknown;
  rtcOfferConstraints?: RTCOfferOptions;
  rtcAnswerConstraints?: RTCAnswerOptions;
  /** Free for the caller; found again as `data` of the session. */
  data?: Record<string, unknown>;
};

export type ConnectOptions = MediaOptions & {
  eventHandlers?: SessionEventHandlers;
  /** Seconds. */
  sessionTimersExpires?: number | string;
  anonymous?: boolean;
  fromDisplayName?: string;
};

export type AnswerOptions = MediaOptions;

export type TerminateOptions = {
  cause?: Cause;
  status_code?: number;
  reason_phrase?: string;
  extraHeaders?: readonly string[];
  body?: string | null;
  eventHandlers?: { succeeded?: () => void };
  /** What becomes of the BYE of an established call. */
  byeEventHandlers?: DialogRequestHandlers;
};
