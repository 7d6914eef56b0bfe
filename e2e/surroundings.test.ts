/*
 * Runs two clients against one server and checks that devices and downloads of one don't depend on
 * the other. `capture` works inside the page and returns either the kinds of tracks or the name of
 * the error, so that a refusal is a result to compare and not a failure.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

import { expect, onTestFinished, test } from 'vitest';

import { type StartedClient, startClient, startServer } from './src';

/** The kinds of the tracks that the page gets, or why it gets none. */
const capture = ({ page }: StartedClient, source: 'getUserMedia' | 'getDisplayMedia') =>
  page.evaluate(async (method) => {
    try {
      // Sound is asked for only along with the camera, so sharing the screen is expected to give
      // `video` alone.
      const stream = await navigator.mediaDevices[method]({ video: true, audio: method === 'getUserMedia' });
      for (const track of stream.getTracks()) track.stop();
      return stream.getTracks().map(({ kind }) => kind);
    } catch (error) {
      return (error as Error).name;
    }
  }, source);

test('clients side by side each have their own devices and downloads', async () => {
  const server = await startServer();
  const start = async (switches: string[]) => {
    const client = await startClient(server, { switches });
    onTestFinished(client.stop);
    return client;
  };
  const [equipped, refusing] = await Promise.all([start([]), start(['--use-fake-ui-for-media-stream=deny'])]);
  expect(await capture(equipped, 'getUserMedia')).toEqual(['audio', 'video']);
  expect(await capture(equipped, 'getDisplayMedia')).toEqual(['video']);
  expect(await capture(refusing, 'getUserMedia')).toBe('NotAllowedError');

  await equipped.page.evaluate(() => {
    const href = URL.createObjectURL(new Blob(['Hello']));
    Object.assign(document.createElement('a'), { href, download: 'note.txt' }).click();
  });
  await expect.poll(() => readFileSync(join(equipped.downloads, 'note.txt'), 'utf8')).toBe('Hello');
  // This comes after the first client's file has arrived; earlier, the folder would be empty in
  // any case.
  expect(readdirSync(refusing.downloads)).toEqual([]);
  await equipped.quit();
});
