import { findAccount, type PracticeServer, startPracticeServer } from '@pelora/practice-server';
import { Agent, fetch } from 'undici';
import { onTestFinished } from 'vitest';

export type Login = 'anna' | 'ben' | 'clara';

/** A practice server that ends with the test, after the clients that were started later. */
export async function startServer(): Promise<PracticeServer> {
  const server = await startPracticeServer();
  onTestFinished(server.close);
  return server;
}

async function send(server: PracticeServer, method: string, path: string, body?: object, token?: string) {
  const dispatcher = new Agent({ connect: { ca: server.certificate } });
  const headers = token ? { Authorization: `Bearer ${token}` } : {};
  try {
    const answer = await fetch(`${server.url}/${path}`, { method, headers, body: JSON.stringify(body), dispatcher });
    const text = await answer.text();
    if (!answer.ok) throw new Error(`${path} answered ${answer.status}: ${text}`);
    return JSON.parse(text || 'null') as unknown;
  } finally {
    await dispatcher.close();
  }
}

/** Posts to `/practice/PATH`, as in `command(server, 'cut/1002', { seconds: 2 })`. Rejects when the server refuses. */
export const command = (server: PracticeServer, path: string, body: object = {}) =>
  send(server, 'POST', `practice/${path}`, body);

/** Somebody who uses the server's API below `/api/` without a client: `await anna('GET', 'v1/participants/3001')`. */
export async function actAs(server: PracticeServer, login: Login) {
  const credentials = { username: login, password: findAccount(login).password };
  const { token } = (await send(server, 'POST', 'api/v1/auth/jwt', credentials)) as { token: string };
  return <Answer = unknown>(method: string, path: string, body?: object) =>
    send(server, method, `api/${path}`, body, token) as Promise<Answer>;
}
