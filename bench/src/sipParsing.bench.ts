// Reading SIP messages, against JSON.parse of the same content.
import { parseMessage, UA, WebSocketInterface } from '@pelora/telvon';

import { median, type Result } from './kit/result';

const ROUNDS = 40;
const MESSAGES_PER_ROUND = 2000;

/**
 * The two empty items at the end become the blank line that closes the headers, with an empty body
 * after it.
 */
const info = [
  'INFO sip:xyz@abcdefgh.invalid;transport=ws SIP/2.0',
  'Via: SIP/2.0/WSS 127.0.0.1:443;branch=z9hG4bKabc',
  'From: <sip:1234@127.0.0.1>;tag=a',
  'To: <sip:2001@127.0.0.1>;tag=b',
  'Call-ID: 0123456789abcdef',
  'CSeq: 2 INFO',
  'Content-Type: application/pelora.webrtc.maincam',
  'x-webrtc-maincam: PAUSEMAINCAM',
  'Content-Length: 0',
  '',
  '',
].join('\r\n');

const codecs = Array.from({ length: 170 }, (_, index) => `a=rtpmap:${index} codec${index}/90000;level=1\r\n`);
/**
 * Each codec line already ends in CRLF, so the lines are joined with nothing between them.
 */
const offer = `v=0\r\no=- 1 1 IN IP4 127.0.0.1\r\ns=-\r\nt=0 0\r\n${codecs.join('')}`;

/**
 * The body follows the one empty item. Its text is plain ASCII, so the string's length is also its
 * length in bytes, as Content-Length requires.
 */
const invite = [
  'INVITE sip:xyz@abcdefgh.invalid;transport=ws SIP/2.0',
  'Via: SIP/2.0/WSS 127.0.0.1:443;branch=z9hG4bKabc',
  'Record-Route: <sip:127.0.0.1;transport=ws;lr>',
  'Max-Forwards: 69',
  'From: "Ada_L" <sip:2001@127.0.0.1>;tag=abcdefghij',
  'To: <sip:1234@127.0.0.1>',
  'Call-ID: 0123456789abcdef',
  'CSeq: 4711 INVITE',
  'Contact: <sip:abc@hgfedcba.invalid;transport=ws>',
  'Content-Type: application/sdp',
  'Session-Expires: 90',
  'Allow: INVITE,ACK,CANCEL,BYE,UPDATE,MESSAGE,OPTIONS,REFER,INFO,NOTIFY,SUBSCRIBE',
  'Supported: timer,ice,replaces,outbound',
  'User-Agent: Chrome',
  `Content-Length: ${offer.length}`,
  '',
  offer,
].join('\r\n');

function toJson(message: string): string {
  const end = message.indexOf('\r\n\r\n');
  const [first, ...lines] = message.slice(0, end).split('\r\n');
  // Each header becomes a pair, "CSeq: 2 INFO" giving "CSeq" and "2 INFO". The body starts 4
  // characters on, past the blank line's two CRLFs.
  return JSON.stringify({ first, headers: lines.map((line) => line.split(': ', 2)), body: message.slice(end + 4) });
}

/** Microseconds for one text. */
function time(read: (text: string) => unknown, text: string): number {
  const start = performance.now();
  for (let count = 0; count < MESSAGES_PER_ROUND; count += 1) {
    // A falsy result stops the run, as a reader that gives up early would look fast.
    if (!read(text)) throw new Error('A sound message was refused');
  }
  // Milliseconds for the round, brought to one message in microseconds: 10 ms for 2,000 messages
  // are 5.
  return ((performance.now() - start) / MESSAGES_PER_ROUND) * 1000;
}

// The first rounds let the engine compile.
export async function run(): Promise<Result[]> {
  // It is only handed to the parser and is not started here.
  const ua = new UA({ uri: 'sip:2001@127.0.0.1', sockets: new WebSocketInterface('wss://127.0.0.1/') });
  const measure = (name: string, message: string, target: number): Result[] => {
    const json = toJson(message);
    // 45 rounds are played and the first 5 dropped, which leaves 40. Both readers are timed within
    // the same round, so each round gives a ratio of its own, and the median is taken over those
    // ratios.
    const rounds = Array.from({ length: ROUNDS + 5 }, () => ({
      json: time(JSON.parse, json),
      sip: time((text) => parseMessage(text, ua), message),
    })).slice(5);
    return [
      { label: `${name}: JSON.parse`, value: median(rounds.map((round) => round.json)), unit: 'µs' },
      {
        label: `${name}: SIP / JSON.parse`,
        value: median(rounds.map(({ json, sip }) => sip / json)),
        unit: 'x',
        target,
      },
    ];
  };
  // The last argument is the target for the ratio to JSON.parse: 3 for the short message, 1 for
  // the long one.
  return [...measure('INFO of 9 lines', info, 3), ...measure('INVITE with 7 KB of SDP', invite, 1)];
}
