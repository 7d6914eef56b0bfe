import { C } from '../constants';
import { newTag } from '../utils';
import type { IncomingRequest } from './incomingMessage';
import { optionTags } from './optionTags';
import { utf8Length } from './utf8';
import { writeLines } from './wireText';

/** The answer of a transaction, as text. Throws a type error for a code or reason that can't be sent. */
export function writeReply(
  request: IncomingRequest,
  code: number,
  reason: string | null | undefined,
  extraHeaders: readonly string[],
  body: string | null | undefined,
): string {
  const lines = [statusLine(code, reason)];
  if (request.method === C.INVITE && code > 100 && code <= 200) {
    for (const route of request.getHeaders('record-route')) lines.push(`Record-Route: ${route}`);
  }
  lines.push(...dialogLines(request, code > 100));
  lines.push(...trimmed([...extraHeaders, ...(request.ua.configuration.extra_headers ?? [])]));

  if (request.method === C.OPTIONS || code === 405) lines.push(`Allow: ${C.ALLOWED_METHODS}`);
  if (request.method === C.OPTIONS || code === 415) lines.push(`Accept: ${C.ACCEPTED_BODY_TYPES}`);
  lines.push(`Supported: ${optionTags(request.ua, request.method, Boolean(body)).join(',')}`);
  if (body) lines.push('Content-Type: application/sdp');
  lines.push(`Content-Length: ${utf8Length(body ?? '')}`);
  return `${writeLines(lines)}\r\n${body ?? ''}`;
}

export function writeStatelessReply(request: IncomingRequest, code: number, reason: string | null | undefined): string {
  const extraHeaders = trimmed(request.ua.configuration.extra_headers ?? []);
  const lines = [statusLine(code, reason), ...dialogLines(request, true), ...extraHeaders, 'Content-Length: 0'];
  return `${writeLines(lines)}\r\n`;
}

/** The least answer, to a request that was found unfit. */
export function writeRefusal(request: IncomingRequest, code: number): string {
  return `${writeLines([statusLine(code, undefined), ...dialogLines(request, true)])}\r\n`;
}

function statusLine(code: number, reason: string | null | undefined): string {
  if (typeof code !== 'number' || !(code >= 100 && code <= 699)) throw new TypeError(`Invalid status_code: ${code}`);
  if (reason && typeof reason !== 'string') throw new TypeError(`Invalid reason_phrase: ${String(reason)}`);
  return `SIP/2.0 ${code} ${reason || (C.REASON_PHRASE[code] ?? '')}`;
}

/** The headers that bring the answer back to its request. A fresh To tag is drawn unless the session has set one. */
function dialogLines(request: IncomingRequest, isTagged: boolean): string[] {
  let to = request.getHeader('to') ?? '';
  const { to_tag } = request;
  if (!to_tag && isTagged) to += `;tag=${newTag()}`;
  else if (to_tag && !request.to?.hasParam('tag')) to += `;tag=${to_tag}`;
  return [
    ...request.getHeaders('via').map((via) => `Via: ${via}`),
    `To: ${to}`,
    `From: ${request.getHeader('from')}`,
    `Call-ID: ${request.call_id}`,
    `CSeq: ${request.cseq} ${request.method}`,
  ];
}

/** An empty line would end the headers. */
function trimmed(lines: readonly string[]): string[] {
  return lines.map((line) => line.trim()).filter(Boolean);
}
