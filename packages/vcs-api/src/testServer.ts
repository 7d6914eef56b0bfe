import { vi } from 'vitest';

type Reply =
  | { status?: number; json?: unknown; headers?: Record<string, string> }
  | Error
  /** Called when the request is there, which then waits until it is aborted. */
  | (() => void);

export type SentRequest = { method: string; url: string; headers: Record<string, string>; body: unknown };

/**
 * Takes the place of `fetch` until `vi.unstubAllGlobals`. `replies` are found by "METHOD /path"; anything else gets 404.
 * Gives the list of what was sent.
 */
export function stubServer(replies: Record<string, Reply>): SentRequest[] {
  const sent: SentRequest[] = [];
  vi.stubGlobal('fetch', async (url: string, { method = 'GET', headers, body, signal }: RequestInit = {}) => {
    sent.push({ method, url, headers: { ...(headers as Record<string, string>) }, body });
    signal?.throwIfAborted();
    const { pathname } = new URL(url);
    const reply = replies[`${method} ${pathname}`] ?? { status: 404, json: {} };
    if (reply instanceof Error) throw reply;
    if (typeof reply === 'function') {
      reply();
      return new Promise((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason as Error)));
    }
    return Response.json(reply.json ?? {}, { status: reply.status ?? 200, headers: reply.headers });
  });
  return sent;
}
