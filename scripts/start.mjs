// Starts the client: npm start, or npm start -- --server conf.example.org for a server of your own.
import { fork, spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { parseArgs } from 'node:util';

import { installMissing } from './install.mjs';
import { choosePort, notePort } from './practicePort.mjs';

/** Whom the client signs in as at the practice server. */
const PRACTICE_ACCOUNT = { login: 'anna', password: 'practice', name: 'Anna Berg' };

/** Host and port of the server that the user names, if any. Whole addresses are welcome too. */
function readServer() {
  try {
    const { server } = parseArgs({ options: { server: { type: 'string' } } }).values;
    return server === undefined ? undefined : new URL(/^https?:\/\//.test(server) ? server : `https://${server}`).host;
  } catch {
    console.error('To use a server of your own, name it: npm start -- --server conf.example.org');
    return process.exit(1);
  }
}
const givenHost = readServer();

installMissing();
const { buildClient, clientFolder } = await import('./build.mjs');
await buildClient();

/** The practice server ends with this process, since it notices when nobody listens any more. */
async function startPracticeServer() {
  const child = fork(join(clientFolder, 'practice-server/main.mjs'), ['--port', String(await choosePort())]);
  const [facts] = await Promise.race([once(child, 'message'), once(child, 'exit')]);
  if (!facts?.url) {
    console.error('The practice server could not start: see the lines above.');
    process.exit(1);
  }
  console.log(`The practice server runs at ${facts.url}`);
  notePort(facts.host);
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

const client = spawn(process.execPath, [join(clientFolder, 'shell/main.mjs'), ...(givenHost ? [] : ['--practice'])], {
  stdio: 'inherit',
  env: {
    ...process.env,
    PELORA_SERVER: server.host,
    PELORA_SERVER_FINGERPRINT: server.fingerprint256 ?? '',
    PELORA_ACCOUNT: givenHost ? '' : JSON.stringify(PRACTICE_ACCOUNT),
  },
});
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => client.kill('SIGTERM'));
const [code] = await once(client, 'exit');
// A second start meanwhile had to take another port, and ended at once.
if (!givenHost) notePort(server.host);
process.exit(code ?? 1);
