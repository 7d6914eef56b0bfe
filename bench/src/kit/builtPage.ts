/*
 * Bundles one module with Vite into a temporary folder and serves that folder on a free local
 * port. The root path answers with a minimal page that loads the bundle, and other paths are read
 * from the folder on each request. The build is complete before the server listens, and `close`
 * ends the server and removes the folder.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';

import { build } from 'vite';

const TYPES: Record<string, string> = { '.js': 'text/javascript', '.wasm': 'application/wasm' };

/**
 * Builds a module of ours, `src/pages/NAME`, as for the client, and serves it as the whole of a page. Unlike a script page
 * it may have workers and other files that it loads while it runs.
 */
export async function serveBuiltPage(name: string): Promise<{ url: string; close(): void }> {
  const folder = mkdtempSync(join(tmpdir(), 'pelora-bench-page-'));
  await build({
    configFile: false,
    logLevel: 'error',
    root: join(process.cwd(), 'bench'),
    base: './',
    build: {
      outDir: folder,
      emptyOutDir: true,
      target: 'chrome120',
      modulePreload: { polyfill: false },
      rollupOptions: { input: `src/pages/${name}`, output: { entryFileNames: 'main.js' } },
    },
  });
  const server = createServer((request, response) => {
    // A request carries just a path, so parsing needs some base; its host is never used. The query
    // is dropped, so `/?idle` and `/` get the same page, and the script can tell them apart.
    const { pathname } = new URL(request.url ?? '/', 'http://page');
    if (pathname === '/') {
      response.setHeader('Content-Type', 'text/html; charset=utf-8');
      response.end(`<!doctype html><title>${name}</title><body><script type="module" src="./main.js"></script>`);
      return;
    }
    // A file that cannot be read gives a 404.
    readFile(join(folder, pathname)).then(
      (content) => {
        // Browsers refuse module scripts without a JavaScript type, and compile WebAssembly from a
        // stream only with its own type.
        response.setHeader('Content-Type', TYPES[extname(pathname)] ?? 'application/octet-stream');
        response.end(content);
      },
      () => {
        response.statusCode = 404;
        response.end();
      },
    );
  });
  await new Promise<void>((resolve) => {
    // Port 0 lets the system choose, so the address is known only once the server listens.
    server.listen(0, '127.0.0.1', resolve);
  });
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    close() {
      server.close();
      // `close` alone would wait for connections that the browser keeps open.
      server.closeAllConnections();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}
