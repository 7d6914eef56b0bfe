import { C } from '../constants';
import type { IncomingRequest } from '../messages/incomingMessage';
import type { UserAgentServices } from '../userAgentServices';
import { Status } from './transaction';

/** Gives a request to the transaction it belongs to. True when nobody else has to see it. */
export function checkTransaction({ _transactions }: UserAgentServices, request: IncomingRequest): boolean {
  const branch = request.via_branch;
  const invite = _transactions.ist.get(branch);

  switch (request.method) {
    case C.INVITE:
      if (invite?.state === Status.PROCEEDING) invite.transport.send(invite.last_response);
      return invite !== undefined;

    case C.ACK:
      // The ACK for a 2xx goes to the dialog.
      if (invite?.state !== Status.COMPLETED) return false;
      invite.confirm();
      return true;

    case C.CANCEL:
      request.reply_sl(invite ? 200 : 481);
      // While the INVITE is unanswered, its session has to answer it now.
      return invite?.state !== Status.PROCEEDING;

    default: {
      const known = _transactions.nist.get(branch);
      if (known?.state === Status.PROCEEDING || known?.state === Status.COMPLETED) {
        known.transport.send(known.last_response);
      }
      return known !== undefined;
    }
  }
}
