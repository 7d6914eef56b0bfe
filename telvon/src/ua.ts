import { RTCSession } from './session/rtcSession';
import { UserAgent } from './userAgent/userAgent';
import type { UserAgentOptions } from './userAgentServices';

/** The user agent with calls over WebRTC. */
export class UA extends UserAgent<RTCSession> {
  constructor(options: UserAgentOptions) {
    super(options, (ua) => new RTCSession(ua));
  }
}
