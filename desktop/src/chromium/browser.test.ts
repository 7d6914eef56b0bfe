/*
 * Checks that a browser which cannot start reports why, and that an empty page is ended even when
 * the first try fails. The first tests write a small Node script, start it as the browser's
 * program and compare the reason that comes back. It reads commands from descriptor 3 and answers
 * on 4, each a JSON text closed by a zero character. The later tests need no process: they run the
 * wait for the page against an emitter and a send function of their own.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import { Emitter } from '../emitter';
import { MessageRouter } from '../messageRouter';
import { awaitStored, Browser } from './browser';
import { Switches } from './browserArguments';
import { ProtocolError, type ProtocolEvents } from './devToolsPipe';

// Only the timeouts are faked, so the child process and its pipes work in real time while the test
// decides when a time limit passes.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => void vi.useRealTimers());

/** A browser that ends when it is asked to, and answers all else by these programs. */
const createProgram = (atStart: string, answers: string) => `#!${process.execPath}
const { createReadStream, writeSync } = require('node:fs');
${atStart}
createReadStream('', { fd: 3 }).on('data', (data) => {
  for (const text of String(data).split('\\0').filter(Boolean)) {
    const { id, method } = JSON.parse(text);
    if (method === 'Browser.close') process.exit();
    const answer = (${answers})[method];
    if (answer) writeSync(4, JSON.stringify({ id, ...answer }) + '\\0');
  }
});
`;

const forbidden = 'DevTools remote debugging is disallowed by the system admin.';
/**
 * A page is found and is not attached yet, but attaching to it is refused. The method's name and
 * this message make up the expected reason.
 */
const pageThatIsKept = {
  'Target.setAutoAttach': { result: {} },
  'Target.getTargets': { result: { targetInfos: [{ targetId: 'A', type: 'page', attached: false }] } },
  'Target.attachToTarget': { error: { message: 'Not allowed' } },
};

// Each row gives the name, the code run at the start, the answers by method, the milliseconds to
// move the clock, and the reason. With no answers at all, only the three minutes can end the
// start.
test.each([
  ['may not be driven', `console.error('${forbidden}')`, {}, 0, forbidden],
  ['may not hand its page over', '', pageThatIsKept, 0, 'ProtocolError: Target.attachToTarget: Not allowed'],
  ['opens no window', '', {}, 180_000, 'It took more than three minutes.'],
])('a browser that %s is ended, and the reason told', async (_name, atStart, answers, time, expected) => {
  const folder = mkdtempSync(join(tmpdir(), 'browser-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const program = join(folder, 'program.cjs');
  // The file is started directly through its first line, so its owner needs the right to execute
  // it.
  writeFileSync(program, createProgram(atStart, JSON.stringify(answers)), { mode: 0o700 });
  const reason = new Promise<string>((resolve) => {
    new Browser({
      program,
      profileFolder: folder,
      windowClass: 'Client',
      languages: [],
      pages: { origin: 'https://client.pelora' },
      switches: new Switches(),
      messages: new MessageRouter(),
      isHeadless: true,
      windowServer: () => undefined,
      canHide: () => true,
      acceptsCertificate: () => false,
      onWindowClosed() {},
      onStartFailed: resolve,
      onLost() {},
      warn() {},
    }).openWindow({ title: 'Client', width: 900, height: 600, page: {} });
  });
  // In the first two cases the clock moves by 0, so the reason has to come from the browser's own
  // output or answer and not from the time limit.
  vi.advanceTimersByTime(time);
  expect(await reason).toBe(expected);
});

// The last column is the command that makes the page crash. In the first case the first navigation
// is rejected, so a second one must follow to end the page. In the second the navigation is
// answered with an error text, and only the crash command ends it.
test.each([
  ['is not in place yet', [new ProtocolError('Page.navigate', 'Not attached to an active page')], 'Page.navigate'],
  ['may not go to the address that ends it', [{ errorText: 'net::ERR_ABORTED' }], 'Page.crash'],
])('an empty page that %s is ended all the same', async (_name, answers, end) => {
  const events = new Emitter<ProtocolEvents>();
  const send = (method: string) => {
    // Each navigation uses up one answer. Once the list is empty it gives undefined, which counts
    // as success.
    const answer = method === 'Page.navigate' ? answers.shift() : {};
    // This comes before the crash is emitted, so a rejected command never ends the page.
    if (answer instanceof Error) return Promise.reject(answer);
    if (method === end) events.emit('Inspector.targetCrashed');
    return Promise.resolve(answer);
  };
  const stored = awaitStored({ on: events.on.bind(events), send });
  // Sent after the wait has begun, as an event emitted earlier would find no listener.
  events.emit('Page.frameStoppedLoading', { frameId: 'main' });
  // The async form lets promise callbacks run between timers, so steps that follow a rejected
  // command can go on within these 100 ms.
  await vi.advanceTimersByTimeAsync(100);
  await stored;
});
