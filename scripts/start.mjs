// Starts the client: npm start, or npm start -- --server conf.example.org for a server of your own.
import { fork, spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';

import { installMissing } from './install.mjs';

const serverAt = process.argv.indexOf('--server');
const givenHost = serverAt < 0 ? undefined : process.argv[serverAt + 1];
if (serverAt >= 0 && !givenHost) {
  console.error('Name the server: npm start -- --server conf.example.org');
  process.exit(1);
}

installMissing();
const { buildClient, clientFolder } = await import('./build.mjs');
await buildClient();

/** The practice server ends with this process, since it notices when nobody listens any more. */
async function startPracticeServer() {
  const child = fork(join(clientFolder, 'practice-server/main.mjs'));
  const [facts] = await Promise.race([once(child, 'message'), once(child, 'exit')]);
  if (!facts?.url) {
    console.error('The practice server could not start: see the lines above.');
    process.exit(1);
  }
  console.log(`The practice server runs at ${facts.url}`);
  return facts;
}
const server = givenHost ? { host: givenHost } : await startPracticeServer();

const hasDisplay = process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
if (!hasDisplay) {
  const { serveBrowserPage } = await import('./browserPage.mjs');
  const { url } = await serveBrowserPage(join(clientFolder, 'desktop-client-web-build'), server);
  console.log('There is no display, so the client runs without a window.');
  console.log(`Any browser on this computer shows the same page, without the shell: ${url}`);
}

const client = spawn(process.execPath, [join(clientFolder, 'shell/main.mjs')], {
  stdio: 'inherit',
  env: { ...process.env, PELORA_SERVER: server.host, PELORA_SERVER_FINGERPRINT: server.fingerprint256 ?? '' },
});
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => client.kill('SIGTERM'));
const [code] = await once(client, 'exit');
process.exit(code ?? 1);
