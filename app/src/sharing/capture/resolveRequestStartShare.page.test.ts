/*
 * Takes a share from capture to presentation with fake commands that are recorded and answered by
 * hand. The tests change the room or the server's side between two steps, then compare the
 * commands sent and the failures reported. Since `start` doesn't reject, failures are read from
 * the list that `onFail` fills.
 */
import type { Callbacks } from '@pelora/framework';
import { expect, test, vi } from 'vitest';

import { resolveRequestStartShare } from './resolveRequestStartShare';

function setUp() {
  // An object, so that a test can change the room or call the server's stop after the share was
  // set up.
  const world = { room: '1', stopByServer: () => {} };
  const sent: { name: string; answer?: Callbacks<unknown> }[] = [];
  const share = resolveRequestStartShare({
    executeStartPresentation: (_, answer) => void sent.push({ name: 'start', answer }),
    executeStopPresentation: (_, answer) => void sent.push({ name: 'stop', answer }),
    cancelStartPresentation: () => {},
    cancelStopPresentation: () => {},
    subscribePresentationStoppedByServerCommand: (callback) => {
      world.stopByServer = callback;
      return () => {};
    },
  });
  // A canvas gives a real stream with a video track, without asking for a screen.
  const stream = document.createElement('canvas').captureStream();
  const failures: string[] = [];
  const start = (capture = async () => stream) =>
    share.start(capture, { getActiveRoom: () => world.room, onFail: (error) => failures.push(String(error)) });
  const listSent = () => sent.map(({ name }) => name);
  // Commands go out some steps after `start` is called, so the whole list is polled until it
  // matches. The result is the answer of the last command: after "start", "stop" it is that of the
  // stop.
  const waitFor = async (...names: string[]) => {
    await expect.poll(listSent).toEqual(names);
    return sent.at(-1)!.answer!;
  };
  return { world, share, stream, failures, start, listSent, waitFor };
}

test('a capture that comes in another room is ended, and never presented', async () => {
  const { world, stream, failures, start, listSent } = setUp();
  await start(async () => {
    // The room was noted as 1 before the capture ran, so the stream arrives in a different one.
    world.room = '2';
    return stream;
  });
  expect(failures).toEqual(['Error: Could not request media stream: room has changed']);
  // An inactive stream shows that its tracks were stopped.
  expect([stream.active, listSent()]).toEqual([false, []]);
});

test('a presentation that has begun in another room is stopped again', async () => {
  const { world, failures, start, waitFor } = setUp();
  const started = start();
  const answer = await waitFor('start');
  world.room = '2';
  answer.onSuccess?.(undefined);
  // The failed start waits for its own stop, so the stop must be answered before `started` can
  // settle.
  (await waitFor('start', 'stop')).onSuccess?.(undefined);
  await started;
  expect(failures).toEqual(['Error: Could not share: room has changed']);
});

test('no stop is sent for what was refused, or what the server has stopped itself', async () => {
  const { world, share, failures, start, listSent, waitFor } = setUp();
  const onStopped = vi.fn();
  share.onStoppedByServerCommand(onStopped);
  const refused = start();
  (await waitFor('start')).onError?.(new Error('refused'));
  await refused;
  const started = start();
  // The second start follows the refused one directly, with no stop between them.
  (await waitFor('start', 'start')).onSuccess?.(undefined);
  await started;
  world.stopByServer();
  await share.stop();
  expect([listSent(), failures, onStopped.mock.calls.length]).toEqual([['start', 'start'], ['Error: refused'], 1]);
});
