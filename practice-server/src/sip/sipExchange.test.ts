/*
 * Drives a SipExchange without sockets: a Client writes its requests as raw text, has them parsed
 * and hands them to the exchange, which calls receive on the parties. All of this is synchronous,
 * so a test can look at what was received as soon as send or handle returns. Each test makes its
 * own exchange, since places, calls and nonces live in it.
 */
import { createHash } from 'node:crypto';

import { expect, test } from 'vitest';

import { SipExchange, type SipParty } from './sipExchange';
import { SipMessage } from './sipMessage';

const md5 = (text: string) => createHash('md5').update(text).digest('hex');

const findSecret = (user: string) => (user === 'ann' ? 'practice' : undefined);

class Client implements SipParty {
  readonly received: SipMessage[] = [];
  readonly leave: () => void;
  #sent = 0;

  constructor(
    private readonly exchange: SipExchange,
    private readonly user: string,
  ) {
    this.leave = exchange.join(this);
  }

  receive(message: SipMessage) {
    this.received.push(message);
  }

  /**
   * The To line has no tag, so the exchange doesn't take the request as part of a running call.
   * The result is the last message received so far: for an INVITE that was passed on it may be an
   * older answer, or undefined.
   */
  send(method: string, to: string, extraLines: string[] = []): SipMessage | undefined {
    this.#sent += 1;
    const lines = [
      `${method} sip:${to}@practice.test SIP/2.0`,
      `Via: SIP/2.0/WSS ${this.user}.invalid;branch=z9hG4bK${this.#sent}`,
      `From: <sip:${this.user}@practice.test>;tag=${this.user}`,
      `To: <sip:${to}@practice.test>`,
      `Call-ID: ${this.user}`,
      `CSeq: ${this.#sent} ${method}`,
      `Contact: <sip:device@${this.user}.invalid>`,
      ...extraLines,
    ];
    this.exchange.handle(SipMessage.parse(`${lines.join('\r\n')}\r\n\r\n`)!, this);
    return this.received.at(-1);
  }

  /**
   * The first REGISTER has no Authorization line and is answered with 401 and a nonce; the second
   * proves the password with that nonce. The uri in the digest need only match the one in the
   * header, because the exchange hashes what the header says.
   */
  register(password: string): SipMessage | undefined {
    const challenge = this.send('REGISTER', this.user)!.get('www-authenticate');
    const nonce = /nonce="(\w+)"/.exec(challenge)![1];
    const secret = md5(`${this.user}:practice:${password}`);
    const response = md5(`${secret}:${nonce}:00000001:c:auth:${md5('REGISTER:sip:practice.test')}`);
    return this.send('REGISTER', this.user, [
      `Authorization: Digest username="${this.user}", nonce="${nonce}", uri="sip:practice.test", response="${response}", qop=auth, cnonce="c", nc=00000001`,
    ]);
  }
}

test('only who knows the password is registered, can be called and may call', () => {
  const exchange = new SipExchange('127.0.0.1', { findSecret });
  const [ann, thief, guest] = ['ann', 'ann', '123456'].map((user) => new Client(exchange, user)) as [
    Client,
    Client,
    Client,
  ];
  expect(guest.send('INVITE', 'ann')?.status).toBe(404);
  expect(thief.register('guessed')?.status).toBe(401);
  expect(ann.register('practice')?.status).toBe(200);
  expect(thief.send('INVITE', '123456')?.status).toBe(403);
  expect(guest.send('REGISTER', '123456')?.status).toBe(403);

  // The guest's third request, after the 404 and the 403, hence the branch ending in 3 below.
  guest.send('INVITE', 'ann');
  expect(ann.received.at(-1)?.method).toBe('INVITE');
  expect(thief.received.every(({ status }) => status)).toBe(true);
  // The answer finds its way back, and has lost the server's own station.
  exchange.handle(ann.received.at(-1)!.answer('180 Ringing'), ann);
  expect(
    guest.received
      .at(-1)
      ?.toString()
      .match(/^Via:.*$/gm),
  ).toEqual(['Via: SIP/2.0/WSS 123456.invalid;branch=z9hG4bK3']);
});

test('a call between two clients can be ended for both', () => {
  const exchange = new SipExchange('127.0.0.1', { findSecret });
  const [near, far] = [new Client(exchange, '123456'), new Client(exchange, '234567')];
  // Makes the guest's place known; without it the INVITE would get 404.
  far.send('OPTIONS', '234567');
  near.send('INVITE', '234567');
  exchange.handle(far.received.at(-1)!.answer('200 OK', ['Contact: <sip:device@far.invalid>']), far);
  exchange.hangUp('234567', { receive: () => undefined });
  const ends = [near, far].map(({ received }) => received.at(-1)!);
  expect(ends.map(({ firstLine }) => firstLine)).toEqual([
    'BYE sip:device@123456.invalid SIP/2.0',
    'BYE sip:device@far.invalid SIP/2.0',
  ]);
  const tags = ends.map((bye) => [bye.tagOf('from'), bye.tagOf('to')]);
  // The caller's BYE comes from the tag that answer() made and goes to "123456"; the callee's has
  // the two the other way round.
  expect(tags[1]).toEqual(tags[0]!.toReversed());
});

test('a request that comes again over a new connection is the same to the other end, and is answered there', () => {
  const exchange = new SipExchange('127.0.0.1', { findSecret });
  const far = new Client(exchange, '234567');
  far.send('OPTIONS', '234567');
  // Both clients count from 1 under one user, so both INVITEs carry the tag 123456 and the branch
  // z9hG4bK1, which the exchange turns into z9hG4bK-123456-z9hG4bK1.
  const [old, next] = [0, 1].map(() => {
    const client = new Client(exchange, '123456');
    client.send('INVITE', '234567');
    return client;
  });
  const [first, repeated] = far.received.slice(-2);
  expect(repeated!.branch).toBe(first!.branch);
  // The first INVITE names party 2, which is gone now, so the answer goes to where 123456 was last
  // heard of: the second client.
  old!.leave();
  exchange.handle(first!.answer('200 OK'), far);
  expect(next!.received.at(-1)?.status).toBe(200);
});

test('a room of the server can be called like anybody else', () => {
  const received: string[] = [];
  const room: SipParty = { receive: ({ method }) => void received.push(method) };
  const exchange = new SipExchange('127.0.0.1', {
    findSecret,
    findRoom: (number) => (number === '3001' ? room : undefined),
  });
  exchange.join(room);
  new Client(exchange, '123456').send('INVITE', '3001');
  expect(received).toEqual(['INVITE']);
});
