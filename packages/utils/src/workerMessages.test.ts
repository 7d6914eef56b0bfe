/*
 * Sends typed messages through a real `MessageChannel`, from one port to handlers on the other.
 */
import { expect, test } from 'vitest';

import { resolveAction } from './index';

test('messages reach the handlers of their own type, with what they hand over', async () => {
  const { port1, port2 } = new MessageChannel();
  const received: unknown[] = [];
  const buffer = new ArrayBuffer(8);

  const ended = new Promise<void>((resolve) => {
    resolveAction<ArrayBuffer>(port2, 'frame').onReceiveAction((frame) => received.push(frame.byteLength));
    resolveAction(port2, 'end').onReceiveAction(() => resolve());
  });
  // With `addEventListener` a port holds its messages back until it is started, so the handlers
  // are in place first.
  port2.start();
  resolveAction(port1, 'other').sendAction('unheard');
  resolveAction<ArrayBuffer>(port1, 'frame').sendAction(buffer, [buffer]);
  // Messages arrive in order, so once this one is handled the earlier two have been delivered.
  resolveAction(port1, 'end').sendAction(undefined);
  await ended;
  port1.close();

  expect(received).toEqual([8]);
  // Handing a buffer over detaches it here, which leaves a length of 0.
  expect(buffer.byteLength).toBe(0);
});
