/*
 * Checks how a stop notice treats messages that get lost or are answered late. Each message stays
 * open until the test settles it through `sent`, whose index is the order of sending.
 */
import { expect, test } from 'vitest';

import { StopNotice } from './stopNotice';

/** Messages that are answered, or fail, when the test says so. */
function createRoad() {
  const sent: { resolve: () => void; reject: (error: Error) => void }[] = [];
  const send = () => new Promise<void>((resolve, reject) => void sent.push({ resolve, reject }));
  return { sent, send };
}

test('a stop that was lost is told until the server knows, and nobody waits for the lost message', async () => {
  const { sent, send } = createRoad();
  const notice = new StopNotice();
  const told = notice.tell(send);
  const second = notice.repeat();
  sent[1]!.reject(new Error('lost again'));
  await expect(second).rejects.toThrow('lost again');
  const third = notice.repeat();
  sent[2]!.resolve();
  // The first message is never answered, yet `told` settles, because the success of the third
  // counts for it.
  await Promise.all([third, told]);
  // The server knows by now, so this repeat sends nothing and the count stays at 3.
  await notice.repeat();
  expect(sent.length).toBe(3);
});

test('the late answer to an earlier stop says nothing about the newest', async () => {
  const { sent, send } = createRoad();
  const notice = new StopNotice();
  const first = notice.tell(send);
  // Forgetting settles the first notice although its message is still open.
  notice.forget();
  await first;
  const second = notice.tell(send).catch(String);
  sent[0]!.resolve();
  sent[1]!.reject(new Error('lost'));
  expect(await second).toBe('Error: lost');
  // A third message goes out, which shows that the late answer to the first didn't mark the second
  // as told.
  void notice.repeat();
  expect(sent.length).toBe(3);
});
