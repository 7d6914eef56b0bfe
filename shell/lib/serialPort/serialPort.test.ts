/*
 * Tests the serial port handlers through the fake platform: requests go in by channel name, and
 * what comes out is read from the written chunks, the log lines and the messages sent to the page.
 * The function open sets up a fresh platform, port library and lamp for each test that needs them.
 * Time is faked, because the handlers start polling as soon as they are defined.
 */
import { FakePlatform } from '@pelora/desktop/fake';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { defineSendMessageToPort } from './defineSendMessageToPort';
import type { SerialPort } from './SerialPortProcessor';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A lamp on "/dev/lamp". On "/dev/stuck" the port closes while it opens, and no other port exists. */
function open() {
  const platform = new FakePlatform();
  const window = platform.createWindow({ title: '', width: 1, height: 1, page: {} });
  const lines: string[] = [];
  const written: string[] = [];
  let ports = [{ path: '/dev/lamp' }];
  const createPort = ({ path }: { path: string }): SerialPort => {
    // One listener for each event is enough, as the processor adds just one of each. For the same
    // reason off can ignore which listener it is given.
    const listeners = new Map<string, () => void>();
    return {
      on: (event, listener) => void listeners.set(event, listener),
      off: (event) => void listeners.delete(event),
      // Answers at once, inside the call, so the processor has to add its listeners before it
      // opens the port. An unknown path fails through the callback instead of an event, which
      // covers the third way out.
      open: (onEnd) => {
        if (path === '/dev/lamp') listeners.get('open')?.();
        else if (path === '/dev/stuck') listeners.get('close')?.();
        else onEnd(new Error('no such port'));
      },
      write: (chunk, _encoding, onEnd) => {
        written.push(chunk);
        onEnd();
      },
      // Closing fails each time, to show that this reaches the log and doesn't turn a sent message
      // into a failure.
      close: (onEnd) => onEnd(new Error('busy')),
    };
  };
  const reset = defineSendMessageToPort({
    library: { list: async () => ports, createPort },
    messages: platform.messages,
    mainWindow: { getWindowTools: async () => ({ window, windowActionsManager: { showWindow: async () => {} } }) },
    log: { info: (text) => void lines.push(text) },
  });
  const ask = (channel: string, ...values: unknown[]) =>
    platform.messages.request({ page: window.page, isMainFrame: true }, channel, ...values);
  // Takes effect at the next poll, since list reads the variable anew.
  const plug = (...paths: string[]) => {
    ports = paths.map((path) => ({ path }));
  };
  return { platform, window, lines, written, reset, ask, plug };
}

test('the lamp goes on and off, and off at the end', async () => {
  const { written, lines, reset, ask } = open();
  // Power-off before any power-on is refused inside the processor. The request still resolves, and
  // only the log tells of it.
  await ask('send-power-off-to--serial-port');
  expect(written).toEqual([]);
  await ask('send-power-on-to-serial-port', { path: '/dev/lamp' });
  await ask('send-power-off-to--serial-port');
  await expect(reset()).rejects.toThrow('power is off already');
  await ask('send-power-on-to-serial-port', { path: '/dev/lamp' });
  await reset();
  expect(written).toEqual(['n', 'f', 'n', 'f']);
  // "busy" comes before the success line because the fake close calls back at once, while the
  // message is still being sent.
  expect(lines.slice(0, 3)).toEqual([
    'failed to send "power off" message to serial port: {"name":"Error","message":"power-off message is not allowed"}',
    'busy',
    'succeed sending "power on" message to serial port: {"path":"/dev/lamp"}',
  ]);
});

test.each([
  ['/dev/stuck', 'closed from open serial port (/dev/stuck)'],
  ['/dev/none', 'no such port'],
])('a failure to open %s is only logged, and the power counts as on', async (path, message) => {
  const { lines, ask, reset } = open();
  await ask('send-power-on-to-serial-port', { path });
  expect(lines).toEqual([
    `failed to send "power on" message to serial port: ${JSON.stringify({ name: 'Error', message })}`,
  ]);
  // The power counts as on although the port never opened, so reset tries to send the power-off
  // and meets the same error, instead of saying that the power is off already.
  await expect(reset()).rejects.toThrow(message);
});

test('a request without a port, or from a stranger, is refused', async () => {
  const { platform, window, ask } = open();
  for (const port of [undefined, {}, { path: '' }])
    await expect(ask('send-power-on-to-serial-port', port)).rejects.toThrow('must be a non-empty string');
  // The right page but not its main frame, which is enough to be refused.
  const stranger = { page: window.page, isMainFrame: false };
  await expect(platform.messages.request(stranger, 'get-serial-ports')).rejects.toThrow('untrusted renderer');
  expect(await ask('get-serial-ports')).toEqual([{ path: '/dev/lamp' }]);
});

test('the page hears of each change of the ports', async () => {
  const { window, plug } = open();
  // Each step is one polling interval. The first list counts as a change, then two ports, then one
  // again, which gives the lengths 1, 2, 1.
  await vi.advanceTimersByTimeAsync(5000);
  plug('/dev/lamp', '/dev/other');
  await vi.advanceTimersByTimeAsync(5000);
  plug('/dev/lamp');
  await vi.advanceTimersByTimeAsync(5000);
  expect(window.page.sent.map(({ values: [ports] }) => (ports as unknown[]).length)).toEqual([1, 2, 1]);
});

test('without a library nothing answers, and there is nothing to switch off', async () => {
  const { messages } = new FakePlatform();
  // Never settles, which does no harm: without a library the function returns before it needs a
  // window.
  const mainWindow = { getWindowTools: () => new Promise<never>(() => {}) };
  const reset = defineSendMessageToPort({ library: undefined, messages, mainWindow, log: { info: () => {} } });
  await expect(reset()).rejects.toThrow('serial port notification is not supported');
});
