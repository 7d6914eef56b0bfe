import { C } from '../constants';
import { quote } from '../messages/syntax';

/** The status code with which a call would have been refused, for a message that is no answer. */
export type EndReason = { status_code?: number; reason_phrase?: string };

const phraseOf = ({ status_code = 0, reason_phrase }: EndReason) =>
  quote(reason_phrase || (C.REASON_PHRASE[status_code] ?? ''));

/** Value of the Reason header of a CANCEL. */
export function cancelReason(reason: EndReason): string | undefined {
  return reason.status_code ? `SIP ;cause=${reason.status_code} ;text=${phraseOf(reason)}` : undefined;
}

/** The header line of a BYE, in a list that is empty without a code. */
export function byeReason(reason: EndReason): string[] {
  return reason.status_code ? [`Reason: SIP ;cause=${reason.status_code}; text=${phraseOf(reason)}`] : [];
}
