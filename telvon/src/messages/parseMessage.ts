/*
 * Cuts a received text into first line, headers and body and hands the pieces to a builder, which
 * makes the request or response. The first line decides which of the two it is, the headers are
 * then added one at a time, and the body is measured last because its length stands in a header. A
 * failure at any of these steps logs a warning or passes undefined up, so callers must expect to
 * get no message.
 */
import { Logger } from '../logger';
import type { UserAgentServices } from '../userAgentServices';
import { isSipUri, parseStatusLine, splitRequestLine } from './grammar';
import type { IncomingRequest, IncomingResponse } from './incomingMessage';
import { IncomingMessageBuilder } from './incomingMessageBuilder';
import { measureUtf8 } from './utf8';

const logger = new Logger('Parser');

const CR = 0x0d;
const LF = 0x0a;
const BLANK = 0x20;
const TAB = 0x09;

/**
 * The one door for texts from the network: a message that keeps the rules, or nothing. It never throws, and its time
 * grows with the text and no further.
 */
export function parseMessage(text: string, ua: UserAgentServices): IncomingRequest | IncomingResponse | undefined {
  const firstLineEnd = text.indexOf('\r\n');
  if (firstLineEnd === -1) {
    logger.warn('parseMessage() | no CRLF found, not a SIP message');
    return undefined;
  }
  const firstLine = text.slice(0, firstLineEnd);
  const status = parseStatusLine(firstLine);
  // The request form is tried only when the line is no status line, so past the check below
  // exactly one of the two is set.
  const request = status ? undefined : splitRequestLine(firstLine);
  if (!status && !request) {
    logger.warn('parseMessage() | error parsing first line of SIP message: "%s"', firstLine);
    return undefined;
  }

  const builder = new IncomingMessageBuilder();
  const bodyStart = readHeaders(text, firstLineEnd + 2, builder);
  if (bodyStart === undefined) return undefined;
  let body = text.slice(bodyStart);
  const announced = builder.getHeader('content-length');
  // Without a Content-Length the body is the whole rest of the text.
  if (announced !== undefined) body = cut(body, Number(announced));

  if (status) return builder.buildResponse(text, status.status_code, status.reason_phrase, body);
  if (!isSipUri(request!.uri)) {
    logger.warn('parseMessage() | unsupported Request-URI scheme in "%s"', firstLine);
    return undefined;
  }
  return builder.buildRequest(ua, text, request!.method, request!.uri, body);
}

/** Gives the position of the body, or nothing when the message is to be dropped. */
function readHeaders(text: string, start: number, builder: IncomingMessageBuilder): number | undefined {
  let position = start;
  // An empty line ends the headers. Past the end of the text charCodeAt gives NaN, which differs
  // from both codes, so a text without that line enters the loop and fails there.
  while (text.charCodeAt(position) !== CR || text.charCodeAt(position + 1) !== LF) {
    const end = findHeaderEnd(text, position);
    if (end === -1) {
      logger.warn('parseMessage() | malformed message');
      return undefined;
    }
    // The search may run past this header into later ones, hence the comparison with its end. A
    // header without colon ends the parsing, so such a long search isn't repeated line after line.
    const colon = text.indexOf(':', position);
    const isSplit = colon !== -1 && colon < end;
    const name = sliceTrimmed(text, position, isSplit ? colon : end);
    if (!isSplit || !builder.addRawHeader(name, sliceTrimmed(text, colon + 1, end))) {
      logger.warn('parseMessage() | error parsing header "%s"', name);
      return undefined;
    }
    position = end + 2;
  }
  return position + 2;
}

/** Blanks and line breaks have the lowest codes. */
function sliceTrimmed(text: string, start: number, end: number): string {
  let from = start;
  let to = end;
  // The comparison also takes off tabs and the line breaks of folds at either end. Folds in the
  // middle of a value stay for the builder.
  while (from < to && text.charCodeAt(from) <= BLANK) from += 1;
  while (to > from && text.charCodeAt(to - 1) <= BLANK) to -= 1;
  return text.slice(from, to);
}

/** A line that begins with a blank continues the header before it. */
function findHeaderEnd(text: string, start: number): number {
  let end = text.indexOf('\r\n', start);
  while (end !== -1) {
    // The line break counts as the end unless a blank or tab follows: in "f:Ann of the", line
    // break, tab, "House" the first break is passed over and the search goes on from the next
    // line. At the end of the text the code is NaN and the header ends.
    const next = text.charCodeAt(end + 2);
    if (next !== BLANK && next !== TAB) return end;
    end = text.indexOf('\r\n', end + 2);
  }
  return -1;
}

function cut(body: string, octets: number): string {
  // The announced length is in octets while slice counts string units, so it has to be translated
  // first. When it exceeds the text, all characters fit and the body is returned whole.
  const { characters } = measureUtf8(body, octets);
  return characters === body.length ? body : body.slice(0, characters);
}
