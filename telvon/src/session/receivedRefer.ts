/*
 * Answers a REFER and, when a listener accepts it, places the call that was asked for. A usable
 * request gets 202 and a notifier, which at once reports 100 to the sender. The new call's events
 * then flow through that notifier, so the sender hears how it gets on.
 */
import type { IncomingRequest } from '../messages/incomingMessage';
import { unescape, type URI } from '../messages/uri';
import type { ConnectOptions } from './callOptions';
import { logger } from './logger';
import { ReferNotifier } from './referNotifier';
import type { RTCSession } from './rtcSession';

/** The other side asks this one to call somebody. A listener of "refer" decides; until then it only hears "trying". */
export function receiveRefer(session: RTCSession, request: IncomingRequest, createSession: () => RTCSession): void {
  logger.debug('receiveRefer()');
  const target = request.refer_to?.uri;
  if (!target) {
    logger.debug('no Refer-To header field present in REFER');
    request.reply(400);
    return;
  }
  if (target.scheme !== 'sip') {
    logger.debug('Refer-To header field points to a non-SIP URI scheme');
    request.reply(416);
    return;
  }
  request.reply(202);
  const notifier = new ReferNotifier(session, request.cseq ?? 0);

  session.emit('refer', {
    request,
    accept: (initCallback?: (created: RTCSession) => void, options: ConnectOptions = {}) => {
      if (!session.isEstablished()) return false;
      const created = createSession();
      for (const name of ['progress', 'accepted'] as const) {
        // A response's own code is passed on, 180 as 180; an event without one counts as 100,
        // which keeps the subscription active.
        created.on(name, ({ response }) => notifier.notify(response?.status_code ?? 100, response?.reason_phrase));
      }
      created.on('_failed', ({ message, cause }) => {
        // A failure that brings no status code is told as 487, with the cause as its phrase when
        // there was no response.
        if (message && 'status_code' in message) notifier.notify(message.status_code ?? 487, message.reason_phrase);
        else notifier.notify(487, cause);
      });
      // The listeners are set before this, so an early failure is reported too. Headers are cut
      // from a copy, because `withReplaces` still reads Replaces from `target`.
      created.connect(withoutHeaders(target), withReplaces(options, target), initCallback);
      return true;
    },
    reject: () => notifier.notify(603),
  });
}

function withReplaces(options: ConnectOptions, target: URI): ConnectOptions {
  const replaces = target.getHeader('replaces');
  if (replaces === undefined) return options;
  return { ...options, extraHeaders: [...(options.extraHeaders ?? []), `Replaces: ${unescape(replaces)}`] };
}

function withoutHeaders(target: URI): URI {
  const plain = target.clone();
  plain.clearHeaders();
  return plain;
}
