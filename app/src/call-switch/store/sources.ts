import { getInitialsFromName } from '@pelora/utils';

import type { CallRequest, GroupCallRequest, StreamRequest } from '../../calls';
import type { WaitRequest } from '../../shared';
import type { IncomingCallDetails } from '../contracts';

/** What has asked to end, leave or replace the present call. */
export type CallSwitchSource =
  | { type: 'CLOSE' | 'QUIT' }
  | { type: 'INCOMING_CALL'; data: IncomingCallDetails }
  | ({ type: 'HANG_UP' } & WaitRequest)
  | ({ type: 'STREAM' } & WaitRequest<StreamRequest>)
  | ({ type: 'OUTGOING_CALL_WITH_FULL_CONFIRM' | 'OUTGOING_CALL_WITH_CONDITIONAL_CONFIRM' } & WaitRequest<CallRequest>)
  | ({ type: 'GROUP_OUTGOING_CALL' } & WaitRequest<GroupCallRequest>);

/** What becomes of the present call before the request is carried out. */
export type WayOut = 'none' | 'hangUp' | 'stopConference';

/** The request was declined, replaced by a newer one, or overtaken by events. Nothing to show to the user. */
export class SourceTransitionCanceledError extends Error {
  override readonly name = 'SourceTransitionCanceledError';
  readonly code = 'SOURCE_TRANSITION_CANCELED';

  constructor() {
    super('source transition canceled');
  }
}

export function getDisplayDataIncomingCall(call: IncomingCallDetails) {
  const name = call.contactName || call.displayName || call.incomingNumber;
  const subtitle = [call.incomingNumber, call.sipServerUrl].filter(Boolean).join('@');
  return { name, initials: getInitialsFromName(name), subtitle };
}
