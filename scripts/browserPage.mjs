// Serves the client's page on 127.0.0.1 for any browser, where it runs without the shell, and passes its requests on to
// the conferencing server. So the browser needs not trust the server's certificate.
import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import { request } from 'node:https';
import { extname, join, normalize } from 'node:path';

import { describePagePolicy } from './pagePolicy.mjs';

const TYPES = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.wasm': 'application/wasm',
  '.woff2': 'font/woff2',
};

// What the server answers comes under the page's own origin here, so none of it may run: neither as a script nor as a page.
const isForScript = ({ headers }) => /script|worker|worklet/.test(headers['sec-fetch-dest'] ?? '');
const NO_PAGE = { 'content-security-policy': 'sandbox' };

/**
 * Runs in the page before its own scripts: the client speaks to servers over TLS alone, and this address has none. What
 * the server names by its own address, a stream for one, takes the same way.
 */
function speakWithoutTls(serverHost) {
  const rewrite = (url) =>
    String(url).replace(/^(http|ws)s:\/\/([^/]+)/, (whole, scheme, host) =>
      host === location.host || host === serverHost ? `${scheme}://${location.host}` : whole,
    );
  const { fetch, WebSocket } = globalThis;
  const { open } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.open = function (method, url, ...rest) {
    open.call(this, method, rewrite(url), ...rest);
  };
  globalThis.fetch = (input, options) =>
    fetch(input instanceof Request ? new Request(rewrite(input.url), input) : rewrite(input), options);
  globalThis.WebSocket = class extends WebSocket {
    constructor(url, protocols) {
      super(rewrite(url), protocols);
    }
  };
}

/**
 * `server` names the conferencing server: `host` with its port, and `certificate` where no authority vouches for it.
 * Resolves with the page's address and a function that ends all. Without `port` it takes any that is free.
 */
export async function serveBrowserPage(folder, { host, certificate }, port = 0) {
  const site = createServer();
  await new Promise((resolve, reject) => {
    site.once('error', reject);
    site.listen(port, '127.0.0.1', resolve);
  });
  const url = `http://127.0.0.1:${site.address().port}`;
  /** People type it. The page stays at one address, since what the browser stores belongs to that. */
  const otherName = `localhost:${site.address().port}`;

  /** Only the page itself may use the way to the server, not whatever else is open in the browser. */
  const isOwn = ({ headers }) => `http://${headers.host}` === url && (!headers.origin || headers.origin === url);

  function passOn({ method, url: path, headers }) {
    const { hostname, port } = new URL(`https://${host}`);
    return request({ hostname, port, ca: certificate, method, path, headers: { ...headers, host } });
  }

  async function respond(asked, answer) {
    const file = asked.method === 'GET' ? await readPage(folder, new URL(asked.url, url).pathname, host) : undefined;
    if (asked.method === 'GET' && asked.headers.host === otherName)
      answer.writeHead(302, { Location: url + asked.url }).end();
    else if (!isOwn(asked) || (!file && isForScript(asked))) answer.writeHead(403).end();
    else if (file) answer.writeHead(200, file.headers).end(file.content);
    else {
      const passed = passOn(asked);
      passed.once('error', () => (answer.headersSent ? answer.destroy() : answer.writeHead(502).end()));
      passed.once('response', (got) => got.pipe(answer.writeHead(got.statusCode, { ...got.headers, ...NO_PAGE })));
      answer.once('close', () => passed.destroy());
      asked.pipe(passed);
    }
  }
  site.on('request', (asked, answer) => void respond(asked, answer).catch(() => answer.destroy()));

  const sockets = new Set();
  site.on('upgrade', (asked, socket) => {
    sockets.add(socket);
    socket.once('close', () => sockets.delete(socket)).on('error', () => socket.destroy());
    if (!isOwn(asked)) {
      socket.end('HTTP/1.1 403 Forbidden\r\n\r\n');
      return;
    }
    const passed = passOn(asked);
    passed.once('error', () => socket.end('HTTP/1.1 502 Bad Gateway\r\n\r\n'));
    passed.once('response', ({ statusCode }) => socket.end(`HTTP/1.1 ${statusCode} Refused\r\n\r\n`));
    passed.once('upgrade', (got, far, first) => {
      const lines = got.rawHeaders.flatMap((name, at, all) => (at % 2 ? [] : [`${name}: ${all[at + 1]}`]));
      socket.write(`HTTP/1.1 101 Switching Protocols\r\n${lines.join('\r\n')}\r\n\r\n`);
      socket.write(first);
      far.on('error', () => socket.destroy()).once('close', () => socket.destroy());
      socket.once('close', () => far.destroy());
      far.pipe(socket).pipe(far);
    });
    passed.end();
  });

  return {
    url,
    close() {
      site.close();
      site.closeAllConnections();
      for (const socket of sockets) socket.destroy();
    },
  };
}

async function readPage(folder, path, serverHost) {
  // Made absolute first, so that no ".." leads out of the folder.
  const asked = normalize(decodeURIComponent(path));
  const read = async (name) => ({ name, content: await readFile(join(folder, name)) });
  const found = await read(asked)
    .catch(() => read(join(asked, 'index.html')))
    .catch(() => undefined);
  if (!found) return undefined;
  const { name, content } = found;
  const headers = { 'Content-Type': TYPES[extname(name)] ?? 'application/octet-stream' };
  if (name !== normalize('/index.html')) return { headers, content };
  const script = `<script>(${speakWithoutTls.toString()})(${JSON.stringify(serverHost)})</script>`;
  const page = String(content).replace('<head>', () => `<head>${script}`);
  return { headers: { ...headers, 'Content-Security-Policy': describePagePolicy(page) }, content: page };
}
