/*
 * Answers from a fixed table of texts held in memory, with 404 for a path that isn't in it; the
 * query is ignored.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';

/** Serves pages by their path on a free port of this computer. */
export async function serveSite(pages: Record<string, string>): Promise<{ url: string; close(): void }> {
  const server = createServer((request, response) => {
    const page = pages[new URL(request.url ?? '/', 'http://site').pathname];
    response.writeHead(page === undefined ? 404 : 200, { 'Content-Type': 'text/html; charset=utf-8' });
    response.end(page);
  });
  await new Promise<void>((resolve) => {
    // Port 0 lets the system choose, so the address is known only after listening has begun.
    server.listen(0, '127.0.0.1', resolve);
  });
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}
