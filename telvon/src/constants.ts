import { REASON_PHRASE } from './reasonPhrases';

/** Title and version, as the package reports them and as the User-Agent header carries them. */
export const name = 'Telvon';
export const version = '8.0.6';

/** Why a call, a registration or a request failed or ended. Callers compare these texts. */
export const causes = {
  CONNECTION_ERROR: 'Connection Error',
  REQUEST_TIMEOUT: 'Request Timeout',
  SIP_FAILURE_CODE: 'SIP Failure Code',
  INTERNAL_ERROR: 'Internal Error',
  BUSY: 'Busy',
  REJECTED: 'Rejected',
  REDIRECTED: 'Redirected',
  UNAVAILABLE: 'Unavailable',
  NOT_FOUND: 'Not Found',
  ADDRESS_INCOMPLETE: 'Address Incomplete',
  INCOMPATIBLE_SDP: 'Incompatible SDP',
  MISSING_SDP: 'Missing SDP',
  AUTHENTICATION_ERROR: 'Authentication Error',
  BYE: 'Terminated',
  WEBRTC_ERROR: 'WebRTC Error',
  CANCELED: 'Canceled',
  NO_ANSWER: 'No Answer',
  EXPIRES: 'Expires',
  NO_ACK: 'No ACK',
  DIALOG_ERROR: 'Dialog Error',
  USER_DENIED_MEDIA_ACCESS: 'User Denied Media Access',
  BAD_MEDIA_DESCRIPTION: 'Bad Media Description',
  RTP_TIMEOUT: 'RTP Timeout',
} as const;

export type Cause = (typeof causes)[keyof typeof causes];

/** Status codes of failure responses by the cause they stand for. */
const SIP_ERROR_CAUSES = {
  REDIRECTED: [300, 301, 302, 305, 380],
  BUSY: [486, 600],
  REJECTED: [403, 603],
  NOT_FOUND: [404, 604],
  UNAVAILABLE: [480, 410, 408, 430],
  ADDRESS_INCOMPLETE: [484, 424],
  INCOMPATIBLE_SDP: [488, 606],
  AUTHENTICATION_ERROR: [401, 407],
} as const satisfies Partial<Record<keyof typeof causes, readonly number[]>>;

const causeByStatusCode = new Map<number, Cause>(
  Object.entries(SIP_ERROR_CAUSES).flatMap(([cause, codes]) =>
    codes.map((code): [number, Cause] => [code, causes[cause as keyof typeof SIP_ERROR_CAUSES]]),
  ),
);

/** The cause that a failure response stands for. */
export function causeOfStatusCode(statusCode: number | null): Cause {
  return causeByStatusCode.get(statusCode ?? 0) ?? causes.SIP_FAILURE_CODE;
}

export const C = {
  USER_AGENT: `${name} ${version}`,

  SIP: 'sip',
  SIPS: 'sips',

  ACK: 'ACK',
  BYE: 'BYE',
  CANCEL: 'CANCEL',
  INFO: 'INFO',
  INVITE: 'INVITE',
  MESSAGE: 'MESSAGE',
  NOTIFY: 'NOTIFY',
  OPTIONS: 'OPTIONS',
  REGISTER: 'REGISTER',
  REFER: 'REFER',
  UPDATE: 'UPDATE',
  SUBSCRIBE: 'SUBSCRIBE',

  DTMF_TRANSPORT: { INFO: 'INFO', RFC2833: 'RFC2833' },

  causes,
  SIP_ERROR_CAUSES,
  REASON_PHRASE,

  ALLOWED_METHODS: 'INVITE,ACK,CANCEL,BYE,UPDATE,MESSAGE,OPTIONS,REFER,INFO,NOTIFY,SUBSCRIBE',
  ACCEPTED_BODY_TYPES: 'application/sdp, application/dtmf-relay',

  MAX_FORWARDS: 69,

  /** Session timers, in seconds. */
  SESSION_EXPIRES: 90,
  MIN_SESSION_EXPIRES: 60,

  /** Bounds of the wait before a lost socket is opened again, in seconds. */
  CONNECTION_RECOVERY_MAX_INTERVAL: 30,
  CONNECTION_RECOVERY_MIN_INTERVAL: 2,
} as const;
