/*
 * Puts five clients on the room service of one server and compares what each has heard. Three log
 * in properly, two of them to the same room, and two are refused.
 */
import { once } from 'node:events';

import { expect, onTestFinished, test } from 'vitest';
import { WebSocket } from 'ws';

import { startTestClient } from '../api/testClient';

async function connect(host: string) {
  const socket = new WebSocket(`wss://${host}/mservice/ws`, { rejectUnauthorized: false });
  const heard: unknown[] = [];
  // Every call uses the same id, so answers are matched by order: the first one to arrive belongs
  // to the oldest call.
  const waiting: ((answer: Record<string, unknown>) => void)[] = [];
  socket.on('message', (data: Buffer) => {
    const { params, result, error } = JSON.parse(data.toString()) as Record<string, Record<string, unknown>>;
    // Messages with params are events that the server sends unasked; everything else answers a
    // call.
    if (params) heard.push(params.data);
    else waiting.shift()?.(result ?? error ?? {});
  });
  await once(socket, 'open');
  const call = (method: string, params?: object) =>
    new Promise<Record<string, unknown>>((resolve) => {
      waiting.push(resolve);
      socket.send(JSON.stringify({ id: 1, method, params }));
    });
  return { call, heard };
}

test('a message reaches the subscribers of its own room only, and each login has its own session', async () => {
  const client = await startTestClient();
  onTestFinished(() => client.stop());
  const token = await client.signIn('anna');
  const enter = async (room: string, given = token) => {
    const member = await connect(client.serverUrl);
    const keys = await member.call('login', { room, token: given });
    await member.call('subscribe', { event: 'msg_in' });
    return { ...member, keys };
  };
  // The last two fail for different reasons, one for its token and one for its room.
  const all = await Promise.all([enter('3001'), enter('3001'), enter('3002'), enter('3001', 'forged'), enter('1')]);
  const [one, other, elsewhere, stranger, nowhere] = all;
  expect([stranger.keys, nowhere.keys]).toEqual([{ code: 401 }, { code: 401 }]);
  expect(other.keys.sid).not.toBe(one.keys.sid);
  // The whiteboard key belongs to the room, so both members get the same one despite their
  // separate sessions.
  expect(other.keys.wb_key).toBe(one.keys.wb_key);
  expect(elsewhere.keys.wb_key).not.toBe(one.keys.wb_key);

  // All three send to 3001 and each sends its own index. The first isn't logged in and the second
  // is in 3002, so only the 0 of the last may arrive.
  for (const sender of [stranger, elsewhere, one])
    await sender.call('msg_out', { room: '3001', data: all.indexOf(sender) });
  // Serves as a barrier: a socket keeps its order, so once this answer is there, any event sent
  // before it has been heard.
  await Promise.all(all.map(({ call }) => call('listMethods')));
  expect(all.map(({ heard }) => heard)).toEqual([[0], [0], [], [], []]);
});
