import { once } from 'node:events';

import { onTestFinished } from 'vitest';
import { WebSocket } from 'ws';

import { startTestClient } from '../api/testClient';

/** For a test in Node.js: a server of its own, which `fetch` trusts until the test ends. */
export async function startWhiteboardServer() {
  const client = await startTestClient();
  onTestFinished(() => client.stop());
  const host = client.serverUrl;
  return {
    host,
    /** Logs an account in at the room service, which gives out the token and the key of the room's board. */
    async enter(login: string, room: string) {
      const token = await client.signIn(login);
      const socket = new WebSocket(`wss://${host}/mservice/ws`, { rejectUnauthorized: false });
      await once(socket, 'open');
      socket.send(JSON.stringify({ id: 1, method: 'login', params: { room, token } }));
      const [answer] = (await once(socket, 'message')) as [Buffer];
      socket.close();
      const { result } = JSON.parse(answer.toString()) as { result: { sid: string; wb_key: string } };
      return { token: result.sid, roomKey: result.wb_key };
    },
    async command(path: string, body: object = {}) {
      const answer = await fetch(`https://${host}/practice/${path}`, { method: 'POST', body: JSON.stringify(body) });
      if (!answer.ok) throw new Error(`${path} answered ${answer.status}`);
    },
  };
}
