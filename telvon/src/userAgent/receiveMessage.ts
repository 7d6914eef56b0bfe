import type { CallSession, RegisteredDialog } from '../callSession';
import { C } from '../constants';
import type { Replaces } from '../messages/grammar';
import { IncomingRequest, type IncomingResponse } from '../messages/incomingMessage';
import { parseMessage } from '../messages/parseMessage';
import { sanityCheck } from '../messages/sanityCheck';
import { checkTransaction } from '../transactions/checkTransaction';
import { InviteServerTransaction } from '../transactions/inviteServerTransaction';
import { NonInviteServerTransaction } from '../transactions/nonInviteServerTransaction';
import type { MessageSender, UserAgentServices } from '../userAgentServices';

/** Extensions that a peer may insist on. */
const SUPPORTED_EXTENSIONS = ['timer', 'gruu', 'ice', 'replaces', 'outbound', 'path'];

/** Where a received request can go. */
export interface Receivers {
  findDialog(
    callId: string | undefined,
    localTag: string | undefined,
    remoteTag: string | undefined,
  ): RegisteredDialog | undefined;
  /** The call that an INVITE has opened, by the CANCEL that takes it back. */
  findSession(cancel: IncomingRequest): CallSession | undefined;
  /** Takes an INVITE that belongs to no call yet. */
  receiveCall(request: IncomingRequest): void;
  receiveText(request: IncomingRequest): void;
  receiveNotice(request: IncomingRequest): void;
}

/** The way of a text from the network to the transaction, dialog or listener that it is meant for. */
export function receiveMessage(
  ua: UserAgentServices,
  receivers: Receivers,
  transport: MessageSender,
  text: string,
): void {
  const message = parseMessage(text, ua);
  if (!message) return;
  if (message instanceof IncomingRequest) message.transport = transport;
  if (!sanityCheck(message, ua, transport)) return;

  if (!(message instanceof IncomingRequest)) {
    receiveResponse(ua, message);
  } else if (!checkTransaction(ua, message)) {
    createTransaction(ua, transport, message);
    dispatchRequest(receivers, message);
  }
}

function receiveResponse({ _transactions }: UserAgentServices, response: IncomingResponse): void {
  // The answer to a CANCEL carries the branch of the INVITE, but isn't its answer.
  const transactions = response.method === C.INVITE ? _transactions.ict : _transactions.nict;
  transactions.get(response.via_branch)?.receiveResponse(response);
}

/** It enters itself with the user agent and the request. */
function createTransaction(ua: UserAgentServices, transport: MessageSender, request: IncomingRequest) {
  if (request.method === C.INVITE) return new InviteServerTransaction(ua, transport, request);
  if (request.method === C.ACK || request.method === C.CANCEL) return undefined;
  return new NonInviteServerTransaction(ua, transport, request);
}

function dispatchRequest(receivers: Receivers, request: IncomingRequest): void {
  if (request.method === C.CANCEL) {
    receivers.findSession(request)?.receiveRequest(request);
    return;
  }
  const unsupported = request
    .getHeaders('require')
    .flatMap((value) => value.split(','))
    .map((tag) => tag.trim())
    .filter((tag) => tag && !SUPPORTED_EXTENSIONS.includes(tag.toLowerCase()));
  if (unsupported.length > 0 && request.method !== C.ACK) {
    request.reply(420, null, [`Unsupported: ${unsupported.join(', ')}`]);
  } else if (request.to_tag) {
    const dialog = receivers.findDialog(request.call_id, request.to_tag, request.from_tag);
    if (dialog) dialog.receiveRequest(request);
    else if (request.method !== C.ACK) request.reply(481);
  } else {
    dispatchOutsideDialog(receivers, request);
  }
}

/** Texts and notices are answered before anybody hears of them: a listener that fails must not leave the peer waiting. */
function dispatchOutsideDialog(receivers: Receivers, request: IncomingRequest): void {
  switch (request.method) {
    case C.INVITE:
      if (request.replaces) replaceCall(receivers, request, request.replaces);
      else receivers.receiveCall(request);
      break;
    case C.OPTIONS:
      request.reply(200);
      break;
    case C.MESSAGE:
      request.reply(200);
      receivers.receiveText(request);
      break;
    case C.NOTIFY:
      request.reply(200);
      receivers.receiveNotice(request);
      break;
    case C.BYE:
    case C.INFO:
    case C.UPDATE:
      request.reply(481);
      break;
    case C.ACK:
      break;
    default:
      request.reply(405);
  }
}

/** The tags are named as the sender of the INVITE sees them: "to" is this side. */
function replaceCall(receivers: Receivers, request: IncomingRequest, { call_id, to_tag, from_tag }: Replaces): void {
  const session = receivers.findDialog(call_id, to_tag, from_tag)?.owner;
  if (!session) request.reply(481);
  else if (session.isEnded()) request.reply(603);
  else session.receiveRequest(request);
}
