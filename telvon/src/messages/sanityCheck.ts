import { C } from '../constants';
import { Logger } from '../logger';
import type { MessageSender, UserAgentServices } from '../userAgentServices';
import { IncomingRequest, type IncomingMessage, type IncomingResponse } from './incomingMessage';
import { writeRefusal } from './reply';
import { utf8Length } from './utf8';

const logger = new Logger('sanityCheck');

const MANDATORY_HEADERS = ['from', 'to', 'call_id', 'cseq', 'via'];

/** What a check finds: nothing wrong, a message to be dropped in silence, or the code of the answer. */
type Verdict = 'fit' | 'drop' | number;

/** True when the message may be processed; else it was dropped or answered here. */
export function sanityCheck(
  message: IncomingRequest | IncomingResponse,
  ua: UserAgentServices,
  transport: MessageSender,
): boolean {
  if (!hasMandatoryHeaders(message)) return false;
  if (!(message instanceof IncomingRequest)) return checkResponse(message);

  const verdict = checkRequest(message, ua);
  // Nothing ever answers an ACK.
  if (typeof verdict === 'number' && message.method !== C.ACK) transport.send(writeRefusal(message, verdict));
  return verdict === 'fit';
}

function hasMandatoryHeaders(message: IncomingMessage): boolean {
  const missing = MANDATORY_HEADERS.find((name) => !message.hasHeader(name));
  if (missing) logger.debug('missing mandatory header field : %s, dropping the message', missing);
  return !missing;
}

function checkResponse(response: IncomingResponse): boolean {
  if (response.getHeaders('via').length > 1) {
    logger.debug('more than one Via header field present in the response, dropping the response');
    return false;
  }
  if (isBodyCutShort(response)) {
    logger.debug('message body length is lower than the value in Content-Length header field, dropping the response');
    return false;
  }
  return true;
}

function checkRequest(request: IncomingRequest, ua: UserAgentServices): Verdict {
  if (request.to?.uri.scheme !== C.SIP) return 416;
  if (!request.to_tag && request.call_id?.startsWith(ua.configuration.telvon_id)) return 482;
  if (isBodyCutShort(request)) return 400;
  // The answer could not be matched with the request.
  if (request.parseHeader('cseq')?.method !== request.method) return 400;
  return request.to_tag ? 'fit' : checkMerged(request, ua);
}

function isBodyCutShort(message: IncomingMessage): boolean {
  const announced = message.hasHeader('content-length') ? message.parseHeader('content-length') : undefined;
  return announced !== undefined && utf8Length(message.body ?? '') < announced;
}

/** A request that came before: again from the same sender, or by another way through a proxy that forked it. */
function checkMerged(request: IncomingRequest, ua: UserAgentServices): Verdict {
  const transactions = request.method === C.INVITE ? ua._transactions.ist : ua._transactions.nist;
  if (transactions.has(request.via_branch)) return 'drop';
  for (const { request: known } of transactions.values()) {
    if (known.from_tag === request.from_tag && known.call_id === request.call_id && known.cseq === request.cseq) {
      return 482;
    }
  }
  return 'fit';
}
