import { inject, onTestFinished } from 'vitest';

import type { PracticeServerFacts } from './routes';

export interface OwnServer extends PracticeServerFacts {
  readonly port: number;
  readonly fingerprint256: string;
  /** Posts to `/practice/PATH`, as in `command('cut/1001', { seconds: 2 })`. Rejects when the server refuses. */
  command(path: string, body?: object): Promise<unknown>;
  /** Comes back at the same address with the same certificate, and has forgotten everything. */
  restart(): Promise<void>;
  /** Ends it before the test does. */
  close(): Promise<void>;
}

async function post(url: string, body?: object): Promise<unknown> {
  const answer = await fetch(url, { method: 'POST', body: JSON.stringify(body) });
  if (!answer.ok) throw new Error(`${url} answered ${answer.status}: ${await answer.text()}`);
  return answer.status === 204 ? undefined : answer.json();
}

/**
 * For a page test: a practice server that no other test uses. It ends with the test, after whatever the test registers
 * later with `onTestFinished`.
 */
export async function startOwnServer(): Promise<OwnServer> {
  const control = inject('practiceServersUrl');
  const facts = (await post(`${control}/start`)) as Pick<OwnServer, 'host' | 'url' | 'port' | 'fingerprint256'>;
  let closed: Promise<unknown> | undefined;
  const close = async () => {
    closed ??= post(`${control}/close/${facts.port}`);
    await closed;
  };
  onTestFinished(close);
  return {
    ...facts,
    command: (path, body = {}) => post(`${facts.url}/practice/${path}`, body),
    async restart() {
      await post(`${control}/restart/${facts.port}`);
    },
    close,
  };
}
