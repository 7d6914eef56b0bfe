/*
 * Exercises what can be sent within an established call: INFO, tones and referrals, including
 * transfers that replace a call. Every test starts from fresh callers, mostly through a setup that
 * connects them and then clears the record of the wire, so that lists of messages hold only what
 * the test itself caused. The clock is halted, so pauses and timeouts pass only when a test moves
 * it on.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';

import type { InfoOptions } from './info';
import { connectCall, createCallers, nextCall, nextEvent, nextTurn } from './testing/callers';

// `void` keeps the hook from returning a value to the runner.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] }));
afterEach(() => void vi.useRealTimers());

async function setUp() {
  const callers = createCallers();
  const call = await connectCall(callers, { connect: { directionVideo: 'recvonly' } });
  // Empties the same array instead of replacing it, because the wire goes on writing to it.
  callers.wire.sent.length = 0;
  return { ...callers, ...call };
}

/**
 * The first blank line of a SIP message separates headers from body.
 */
const bodyOf = (message: string) => message.split('\r\n\r\n')[1];

describe('INFO', () => {
  test('brings its type, headers and text, and is answered before anybody reads it', async () => {
    const { near, far, wire } = await setUp();
    const received = nextEvent(far, 'newInfo');
    // The type is sent in mixed case and must arrive in lower case. The text has letters of more
    // than one byte in UTF-8, so a length counted in characters would cut it short.
    const sent = near.sendInfo('Application/X-Note', 'Grüße', { extraHeaders: ['X-Kind: note'] });
    const { info, originator, request } = await received;
    expect([originator, info.contentType, info.body]).toEqual(['remote', 'application/x-note', 'Grüße']);
    expect(request!.getHeader('x-kind')).toBe('note');
    await sent;
    expect(wire.list()).toEqual(['INFO', '200']);
  });

  // The first two rows share the code 603 and differ only in the phrase, yet fail with different
  // messages. The last column applies to the second attempt, made without the option.
  test.each([
    ['603 Decline', 'Error decline with 603', true],
    ['603 Declined', 'Error response', true],
    ['500 Server Internal Error', 'Error response', true],
    ['481 Call/Transaction Does Not Exist', 'Dialog error', false],
    ['408 Request Timeout', 'Request timeout', false],
  ])('answered %s fails with "%s"; the call stays: %s', async (status, message, stays) => {
    const { near, wire } = await setUp();
    // Rewrites only answers that mention INFO anywhere, as their CSeq does; [^] matches line
    // breaks too.
    wire.change((text) => [/^SIP[^]*INFO/.test(text) ? text.replace('200 OK', status) : text]);
    // With the option the call must survive every one of these failures, even 481 and 408, which
    // end it otherwise.
    await expect(near.sendInfo('text/plain', '', { noTerminateWhenError: true })).rejects.toThrow(message);
    expect(near.isEstablished()).toBe(true);
    await expect(near.sendInfo('text/plain')).rejects.toThrow(message);
    expect(near.isEstablished()).toBe(stays);
  });

  test.each([
    ['no connection', 'Transport response'],
    ['no answer', 'Request timeout'],
  ])('%s fails, and ends the call unless told otherwise', async (reason, message) => {
    const { ann, near, wire } = await setUp();
    if (reason === 'no connection') ann.transport.disconnect();
    else wire.hold(/^/);
    const send = async (options?: InfoOptions) => {
      // The catch is attached before the clock moves, so the rejection is never left unhandled and
      // arrives as a plain message.
      const outcome = near.sendInfo('text/plain', '', options).catch((error: Error) => error.message);
      vi.advanceTimersByTime(32_000);
      return outcome;
    };
    await expect(send({ noTerminateWhenError: true })).resolves.toBe(message);
    // Watched only now, because the first attempt must leave the call standing.
    const end = nextEvent(near, 'ended');
    await expect(send()).resolves.toBe(message);
    expect((await end).originator).toBe('system');
  });

  test('needs an established call', async () => {
    const { ann, bob } = createCallers();
    const incoming = nextCall(bob);
    const near = ann.call('sip:bob@server.test');
    // The call rings but is not answered yet, so sendInfo() has to reject.
    await incoming;
    await expect(near.sendInfo('text/plain')).rejects.toMatchObject({ name: 'InvalidStateError' });
    near.terminate();
  });
});

describe('tones', () => {
  test('are pressed one after the other', async () => {
    const { near, far, wire } = await setUp();
    const heard: unknown[] = [];
    far.on('newDTMF', ({ dtmf }) => heard.push([dtmf.tone, dtmf.duration]));
    near.sendDTMF('a5', { duration: 120, interToneGap: 600 });
    near.sendDTMF(7, { duration: 10_000 });
    // A tone of 120 ms and a gap of 600 ms put the second key at 720 ms. At 719 only "A" has gone
    // out; one millisecond more brings the "5", and a further 720 leave time for the "7".
    vi.advanceTimersByTime(719);
    expect(wire.sent.map(bodyOf)).toEqual(['Signal=A\r\nDuration=120']);
    vi.advanceTimersByTime(1);
    vi.advanceTimersByTime(720);
    await nextTurn();
    // The 10,000 ms asked for the last key are cut to the maximum of 6000.
    expect(heard).toEqual([
      ['A', 120],
      ['5', 120],
      ['7', 6000],
    ]);
  });

  test.each(['E', '5x', ''])('%j is refused before anything is sent', async (tones) => {
    const { near, wire } = await setUp();
    // The last character is the wrong one in each row. In "5x" the valid 5 must not go out either,
    // so the whole text is checked before the first key is sent.
    expect(() => near.sendDTMF(tones)).toThrow(`Invalid tone: ${tones.at(-1) ?? ''}`);
    expect(wire.sent).toEqual([]);
  });

  // Spaces around the equals sign are allowed, a fifth digit of the duration is dropped, and a
  // missing duration becomes 100. The rows with undefined raise no event, although their INFO is
  // answered.
  test.each([
    ['Signal= 5\r\nDuration = 160', ['5', 160]],
    ['Signal=#\r\nDuration=12345', ['#', 1234]],
    ['Signal=0', ['0', 100]],
    ['signal=5', undefined],
    ['Signal=R', undefined],
  ])('%j is heard as %j', async (body, expected) => {
    const { near, far } = await setUp();
    const heard: unknown[] = [];
    far.on('newDTMF', ({ dtmf }) => heard.push([dtmf.tone, dtmf.duration]));
    await near.sendInfo('application/dtmf-relay', body);
    expect(heard).toEqual(expected ? [expected] : []);
  });
});

describe('a referral', () => {
  test('is followed until the new call is answered', async () => {
    const { ann, near, far, wire } = await setUp();
    const asked = nextEvent(far, 'refer');
    const log: string[] = [];
    const eventHandlers = {
      requestSucceeded: () => log.push('taken'),
      trying: () => log.push('trying'),
      progress: () => log.push('rings'),
    };
    // The referral points back at the one who asks, so ann both refers and receives the new call;
    // that saves a third user agent.
    const subscriber = near.refer('sip:ann@server.test', { eventHandlers });
    if (!subscriber) throw new Error('not sent');
    const accepted = new Promise((resolve) => subscriber.once('accepted', resolve));

    const third = nextCall(ann);
    const { accept } = await asked;
    accept();
    (await third).answer();
    await accepted;
    // "taken" comes from the answer to the REFER itself, the other two from NOTIFY messages about
    // the progress of the new call.
    expect(log).toEqual(['taken', 'trying', 'rings']);
    const [notify = ''] = wire.sent.filter((message) => message.startsWith('NOTIFY'));
    expect(notify).toContain(`Event: refer;id=${subscriber.id}`);
    expect(bodyOf(notify)).toBe('SIP/2.0 100 Trying');
  });

  test('names the call that it takes the place of', async () => {
    const { ann, bob, near, wire } = await setUp();
    const { near: other } = await connectCall({ ann, bob });
    near.refer('sip:bob@server.test', { replaces: other });
    // The tags are written from the view of the one who gets the new call: its own tag is the
    // remote one here and becomes to-tag. Within the URI, %3B stands for a semicolon and %3D for
    // an equals sign.
    const { call_id, local_tag, remote_tag } = other.dialog!.id;
    expect(await wire.seen(/^REFER/)).toContain(
      `Refer-To: <sip:bob@server.test?Replaces=${call_id}%3Bto-tag%3D${remote_tag}%3Bfrom-tag%3D${local_tag}>`,
    );
  });

  test('lets a new call take the place of an old one', async () => {
    const { ann, bob, near, far } = await setUp();
    const { call_id, local_tag, remote_tag } = near.dialog!.id;
    const asked = nextEvent(far, 'replaces');
    const arrived = nextCall(bob);
    const successor = ann.call('sip:bob@server.test', {
      extraHeaders: [`Replaces: ${call_id};to-tag=${remote_tag};from-tag=${local_tag}`],
    });
    const { accept } = await asked;
    // Accepting only lets the new call ring; the old one lives until the new one is answered
    // below.
    accept();
    const end = nextEvent(near, 'ended');
    (await arrived).answer();
    expect((await end).originator).toBe('remote');
    expect(successor.isEstablished()).toBe(true);
  });

  test('can be declined', async () => {
    const { near, far, wire } = await setUp();
    far.on('refer', ({ reject }) => reject());
    const subscriber = near.refer('sip:carol@server.test');
    // refer() may return something falsy when nothing was sent; the promise then stays open and
    // the test times out.
    const failed = new Promise((resolve) => subscriber && subscriber.once('failed', resolve));
    await expect(failed).resolves.toMatchObject({ status_line: { status_code: 603 } });
    expect(wire.sent.findLast((message) => message.startsWith('NOTIFY'))).toContain('terminated;reason=noresource');
  });

  test.each([
    ['sips:carol@server.test', '416'],
    ['tel:123', '416'],
  ])('to %s is refused with %s', async (target, code) => {
    const { near, far, wire } = await setUp();
    const listener = vi.fn();
    far.on('refer', listener);
    // Sent as a bare request and not through refer(), so the header carries exactly the target of
    // the row. Neither scheme is accepted, and the listener must not even be asked.
    near.sendRequest('REFER', { extraHeaders: [`Refer-To: <${target}>`] });
    await nextTurn();
    expect(wire.list()).toEqual(['REFER', code]);
    expect(listener).not.toHaveBeenCalled();
  });
});
