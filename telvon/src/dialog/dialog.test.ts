/*
 * Drives a Dialog through a fake user agent and checks the texts left on its transport, the
 * requests passed on to the owner and the handlers called. Requests of the far side are parsed
 * from text and given a server transaction, so that replying to them changes the dialog as a real
 * answer would. Responses are led back by their branch to the client transaction of the latest
 * INVITE. Most tests start from a dialog that a received INVITE with number 10 opened, so the far
 * side goes on from 11. Time is faked because a refused offer waits a second before it is
 * repeated.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';

import type { IncomingRequest, IncomingResponse } from '../messages/incomingMessage';
import { parseMessage } from '../messages/parseMessage';
import { FakeUserAgent } from '../testing/fakeUserAgent';
import { InviteServerTransaction } from '../transactions/inviteServerTransaction';
import { NonInviteServerTransaction } from '../transactions/nonInviteServerTransaction';
import { Dialog, type DialogOwner } from './dialog';
import type { DialogRequestHandlers } from './dialogRequestSender';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Counted up for every received request, since SIP matches requests to transactions by the Via
 * branch and two requests must not share one.
 */
let branch = 0;

/** A request of the far side, with the transaction that a user agent would have opened. */
function receive(
  ua: FakeUserAgent,
  method: string,
  cseq: number,
  { body = '', contact = 'far' } = {},
): IncomingRequest {
  branch += 1;
  // The tags are seen from the far side: From bears "theirs" and To bears "ours", which
  // createDialogId swaps into remote and local for a UAS. Content-Length counts characters, so
  // bodies have to stay ASCII.
  const lines = [
    `${method} sip:device@me.invalid SIP/2.0`,
    `Via: SIP/2.0/WSS far.invalid;branch=z9hG4bK${branch}`,
    'From: <sip:bob@server.test>;tag=theirs',
    'To: <sip:2001@server.test>;tag=ours',
    'Call-ID: call',
    `CSeq: ${cseq} ${method}`,
    ...(contact ? [`Contact: <sip:${contact}@far.invalid>`] : []),
    'Record-Route: <sip:a.test;lr>',
    'Record-Route: <sip:b.test;lr>',
    `Content-Length: ${body.length}`,
  ];
  const request = parseMessage(`${lines.join('\r\n')}\r\n\r\n${body}`, ua) as IncomingRequest;
  request.transport = ua.transport;
  const Transaction = method === 'INVITE' ? InviteServerTransaction : NonInviteServerTransaction;
  // SIP gives an ACK no response, so it gets no transaction to send one.
  request.server_transaction = method === 'ACK' ? null : new Transaction(ua, ua.transport, request);
  return request;
}

/** The far side answers the latest INVITE. */
function answer(ua: FakeUserAgent, status: string, extraLines: string[] = []): void {
  // Has to be set before the answer is sent, as it carries the response to the transaction that
  // waits for it.
  ua.transport.ondata = (text) => {
    const response = parseMessage(text as string, ua) as IncomingResponse;
    ua._transactions.ict.get(response.via_branch ?? '')?.receiveResponse(response);
  };
  // The INVITE is picked out by hand because another request may have followed it, such as the
  // INFO sent before the 401 below.
  ua.transport.answer(
    status,
    extraLines,
    ua.transport.sent.findLast((message) => message.startsWith('INVITE ')),
  );
}

function setUp() {
  const ua = new FakeUserAgent();
  const received: IncomingRequest[] = [];
  const resumeWaitingReOffers = vi.fn();
  const owner = {
    ua,
    receiveRequest: (request: IncomingRequest) => void received.push(request),
    resumeWaitingReOffers,
  } as Partial<DialogOwner> as DialogOwner;
  // The constructor notes 10 both as the latest number of the far side and as the INVITE whose ACK
  // is due. It does not mark that INVITE as a pending offer, so a new one may follow at once.
  const dialog = new Dialog(owner, receive(ua, 'INVITE', 10), 'UAS');
  // Drops whatever was sent during the set-up, so that tests see their own messages alone.
  ua.transport.sent.length = 0;
  const firstLines = () => ua.transport.sent.map((message) => message.split('\r\n', 1)[0]);
  return { ua, owner, dialog, received, resumeWaitingReOffers, firstLines };
}

/**
 * The space after the colon is optional because the dialog writes Retry-After without one. Gives
 * undefined when the message or the header is missing.
 */
const headerOf = (message: string | undefined, name: string) =>
  new RegExp(`^${name}: ?(.*)$`, 'm').exec(message ?? '')?.[1]?.trim();

test('a request within the dialog carries its identity, its route and the next number', () => {
  const { ua, dialog } = setUp();
  // Without a set number the dialog would start from a random one. From 41 the requests take 42,
  // 43 and 44, while the ACK repeats 43, the number of the INVITE, and not that of the INFO after
  // it.
  dialog.local_seqnum = 41;
  dialog.sendRequest('INFO', { extraHeaders: ['Content-Type: text/plain'], body: 'hello' });
  dialog.sendRequest('INVITE');
  dialog.sendRequest('INFO');
  dialog.sendRequest('ACK');
  const [info, invite, , ack] = ua.transport.sent;
  expect(info).toMatch(/^INFO sip:far@far\.invalid SIP/);
  expect(info).toMatch(/\r\n\r\nhello$/);
  expect([headerOf(info, 'From'), headerOf(info, 'To'), headerOf(info, 'Call-ID')]).toEqual([
    '<sip:2001@server.test>;tag=ours',
    '<sip:bob@server.test>;tag=theirs',
    'call',
  ]);
  // A dialog opened by a received request keeps the order of Record-Route; one opened by a
  // response reverses it, as the next test shows.
  expect(info?.match(/^Route: .*$/gm)).toEqual(['Route: <sip:a.test;lr>', 'Route: <sip:b.test;lr>']);
  expect([info, invite, ack].map((message) => headerOf(message, 'CSeq'))).toEqual(['42 INFO', '43 INVITE', '43 ACK']);
});

test('an answer with another address and route confirms an early dialog', () => {
  const ua = new FakeUserAgent();
  const respond = (status: string, contact: string, route: string) =>
    parseMessage(
      [
        `SIP/2.0 ${status}`,
        'Via: SIP/2.0/WSS me.invalid;branch=z9hG4bK1',
        'From: <sip:2001@server.test>;tag=ours',
        'To: <sip:bob@server.test>;tag=theirs',
        'Call-ID: call',
        'CSeq: 7 INVITE',
        `Contact: <sip:${contact}@far.invalid>`,
        `Record-Route: <sip:first.test;lr>, <sip:${route}.test;lr>`,
        '',
        '',
      ].join('\r\n'),
      ua,
    ) as IncomingResponse;
  // The 180 makes the dialog early, whatever the default state says, and sets the target to "desk"
  // and the route to "old".
  const dialog = new Dialog(
    { ua } as Partial<DialogOwner> as DialogOwner,
    respond('180 Ringing', 'desk', 'old'),
    'UAC',
  );
  // The 200 replaces both target and route set. The number 7 stays from the constructor, and an
  // ACK does not count up.
  dialog.update(respond('200 OK', 'mobile', 'new'), 'UAC');
  dialog.sendRequest('ACK');
  const [ack] = ua.transport.sent;
  expect(ack).toMatch(/^ACK sip:mobile@far\.invalid/);
  expect(ack?.match(/^Route: .*$/gm)).toEqual(['Route: <sip:new.test;lr>', 'Route: <sip:first.test;lr>']);
  expect(headerOf(ack, 'CSeq')).toBe('7 ACK');
});

test('without a Contact there is no dialog', () => {
  const { owner, ua } = setUp();
  expect(() => new Dialog(owner, receive(ua, 'INVITE', 1, { contact: '' }), 'UAS')).toThrow(
    'unable to create a Dialog without Contact header field',
  );
});

describe('the order of received requests', () => {
  test('an old number is refused, but an ACK may come late, once', () => {
    // INFO 11 raises the latest number to 11. The first ACK 10 is behind it but matches the
    // awaited number and clears it, so the second is dropped without a reply. INFO 9 is simply old
    // and gets a 500.
    const { ua, dialog, received, firstLines } = setUp();
    dialog.receiveRequest(receive(ua, 'INFO', 11));
    dialog.receiveRequest(receive(ua, 'ACK', 10));
    dialog.receiveRequest(receive(ua, 'ACK', 10));
    dialog.receiveRequest(receive(ua, 'INFO', 9));
    expect(received.map(({ method, cseq }) => `${cseq} ${method}`)).toEqual(['11 INFO', '10 ACK']);
    expect(firstLines()).toEqual(['SIP/2.0 500 Server Internal Error']);
  });

  test('an INVITE moves the far side only when it was accepted', () => {
    const { ua, dialog } = setUp();
    for (const [cseq, code, contact] of [
      [11, 488, 'refused'],
      [12, 200, 'accepted'],
    ] as const) {
      // The target changes when the transaction reaches the accepted state, which the 488 never
      // brings about. The reply also ends the pending offer; without it INVITE 12 would be refused
      // with a 500.
      const request = receive(ua, 'INVITE', cseq, { contact });
      dialog.receiveRequest(request);
      request.reply(code);
    }
    dialog.sendRequest('INFO');
    expect(ua.transport.sent.at(-1)).toMatch(/^INFO sip:accepted@/);
  });
});

describe('offers that cross', () => {
  test.each([
    ['being made', (dialog: Dialog) => dialog.beginLocalOffer(), 491],
    ['on its way', (dialog: Dialog) => void dialog.sendRequest('INVITE', { body: 'offer' }), 491],
    [
      'waiting for its second attempt',
      (dialog: Dialog) => {
        // The wait can be entered from the active state alone, so the offer has to begin first.
        dialog.beginLocalOffer();
        dialog.beginLocalOfferRetryWait();
      },
      undefined,
    ],
  ])('while an own one is %s', (_state, prepare, code) => {
    const { ua, dialog, received, firstLines } = setUp();
    prepare(dialog);
    // Removes the INVITE that one of the cases sends, leaving just the replies to count.
    ua.transport.sent.length = 0;
    // An UPDATE without a body is no offer and passes in every case. The one with a body gets a
    // 491, unless the own offer is merely waiting for its retry.
    dialog.receiveRequest(receive(ua, 'UPDATE', 11));
    dialog.receiveRequest(receive(ua, 'UPDATE', 12, { body: 'offer' }));
    expect(received.map(({ cseq }) => cseq)).toEqual(code ? [11] : [11, 12]);
    expect(firstLines()).toEqual(code ? ['SIP/2.0 491 Request Pending'] : []);
  });

  test('a second offer of the far side has to wait for the first', () => {
    const { ua, dialog, received, resumeWaitingReOffers } = setUp();
    const first = receive(ua, 'INVITE', 11);
    dialog.receiveRequest(first);
    dialog.receiveRequest(receive(ua, 'INVITE', 12));
    expect(ua.transport.sent.at(-1)).toMatch(/^SIP\/2\.0 500 /);
    expect(headerOf(ua.transport.sent.at(-1), 'Retry-After')).toMatch(/^([1-9]|10)$/);
    expect(resumeWaitingReOffers).not.toHaveBeenCalled();

    // The final answer frees the dialog for another offer. The refused 12 has already raised the
    // latest number, because order is checked before offers, so the far side goes on with 13.
    first.reply(200);
    expect(resumeWaitingReOffers).toHaveBeenCalledOnce();
    dialog.receiveRequest(receive(ua, 'INVITE', 13));
    expect(received.map(({ cseq }) => cseq)).toEqual([11, 13]);
  });
});

describe('an own offer that met one of the far side', () => {
  function offer(handlers: DialogRequestHandlers = {}) {
    const setting = setUp();
    const { dialog, ua } = setting;
    // The first INVITE becomes 21. The offer is begun by hand because sendRequest does not set
    // that state, and the 491 starts the wait only from it.
    dialog.local_seqnum = 20;
    dialog.beginLocalOffer();
    dialog.sendRequest('INVITE', { body: 'first', eventHandlers: handlers });
    answer(ua, '491 Request Pending');
    return { ...setting, invites: () => ua.transport.sent.filter((message) => message.startsWith('INVITE ')) };
  }

  test('is made anew after a second, once', async () => {
    const onErrorResponse = vi.fn();
    const { ua, dialog, invites } = offer({ onReattempt: async () => 'second', onErrorResponse });
    // Takes number 22 during the pause, so the repeated INVITE has to become 23.
    dialog.sendRequest('INFO');
    expect(dialog.hasPendingLocalOffer()).toBe(true);
    expect(dialog.isLocalOfferBlockingRemoteOffer()).toBe(false);
    // The async form also lets promises settle, which the retry needs because it awaits the new
    // body after its timer fires.
    await vi.advanceTimersByTimeAsync(999);
    expect(invites()).toHaveLength(1);
    await vi.advanceTimersByTimeAsync(1);
    expect(headerOf(invites()[1], 'CSeq')).toBe('23 INVITE');
    expect(invites()[1]).toMatch(/\r\n\r\nsecond$/);
    expect(dialog.isLocalOfferBlockingRemoteOffer()).toBe(true);

    // A second 491 is handed on as a plain error, since one retry has been used. The 5000 ms leave
    // ample room for a third INVITE, which must not appear.
    answer(ua, '491 Request Pending');
    await vi.advanceTimersByTimeAsync(5000);
    expect(invites()).toHaveLength(2);
    expect(onErrorResponse).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ status_code: 491 }));
  });

  test('is dropped when the dialog ends first, also while the new one is being made', async () => {
    const onReattemptCanceled = vi.fn();
    const waiting = offer({ onReattemptCanceled });
    // Ends the dialog during the pause, so the retry stops before it asks for a body. Below, the
    // dialog ends inside onReattempt and is caught by the check after it.
    waiting.dialog.terminate();
    await vi.advanceTimersByTimeAsync(1000);
    const making = offer({ onReattempt: () => making.dialog.terminate(), onReattemptCanceled });
    await vi.advanceTimersByTimeAsync(1000);
    expect(onReattemptCanceled).toHaveBeenCalledTimes(2);
    expect([...waiting.invites(), ...making.invites()]).toHaveLength(2);
  });

  test('fails with the error that kept the new one from being made', async () => {
    const onErrorResponse = vi.fn();
    const error = new Error('no camera');
    // The rejection is created when the retry calls for it, and the error itself is handed on in
    // place of a response.
    offer({ onReattempt: () => Promise.reject(error), onErrorResponse });
    await vi.advanceTimersByTimeAsync(1000);
    expect(onErrorResponse).toHaveBeenCalledExactlyOnceWith(error);
  });
});

test.each([
  ['481 Call/Transaction Does Not Exist', 'onDialogError'],
  ['408 Request Timeout', 'onDialogError'],
  ['500 Server Internal Error', 'onErrorResponse'],
  ['200 OK', 'onSuccessResponse'],
] as const)('%s to an INVITE reaches %s alone', (status, expected) => {
  const { ua, dialog } = setUp();
  const handlers = { onDialogError: vi.fn(), onErrorResponse: vi.fn(), onSuccessResponse: vi.fn() };
  dialog.sendRequest('INVITE', { eventHandlers: handlers });
  expect(dialog.uac_pending_reply).toBe(true);
  // A provisional answer must neither call a handler nor end the wait for the final one.
  answer(ua, '180 Ringing');
  answer(ua, status);
  expect(dialog.uac_pending_reply).toBe(false);
  // Lists one name per call, so the comparison covers both which handler ran and that it ran once.
  expect(Object.entries(handlers).flatMap(([name, handler]) => handler.mock.calls.map(() => name))).toEqual([expected]);
});

test('a request repeated with credentials takes the number after those sent meanwhile', () => {
  const { ua, dialog } = setUp();
  // With a password the request can be repeated after the challenge.
  Object.assign(ua.configuration, { password: 's3cret' });
  // Zero would not do, as the dialog replaces it with a random number. From 1 the INVITE takes 2
  // and the INFO 3, so the repeated INVITE gets 4, and the ACK has to follow that number.
  dialog.local_seqnum = 1;
  dialog.sendRequest('INVITE');
  dialog.sendRequest('INFO');
  answer(ua, '401 Unauthorized', ['WWW-Authenticate: Digest realm="r", nonce="n"']);
  const repeated = ua.transport.sent.findLast((message) => message.startsWith('INVITE '));
  expect(headerOf(repeated, 'CSeq')).toBe('4 INVITE');
  dialog.sendRequest('ACK');
  expect(headerOf(ua.transport.sent.at(-1), 'CSeq')).toBe('4 ACK');
});
