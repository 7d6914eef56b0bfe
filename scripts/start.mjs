// Starts the client: npm start, or npm start -- --server conf.example.org for a server of your own.
// With --web it serves the client for a browser tab instead, and opens no window.
import { fork, spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { parseArgs } from 'node:util';

import { installMissing } from './install.mjs';
import { choosePort, choosePortBeside, isPortFree, notePort } from './practicePort.mjs';

/** Whom the client signs in as at the practice server. */
const PRACTICE_ACCOUNT = { login: 'anna', password: 'practice', name: 'Anna Berg' };

/** What a browser stores belongs to an address with its port, so the web page keeps this one. */
const WEB_PORT = '8460';

function readOptions() {
  try {
    const options = {
      server: { type: 'string' },
      web: { type: 'boolean' },
      port: { type: 'string', default: WEB_PORT },
    };
    const { server, web, port } = parseArgs({ options }).values;
    if (!/^\d+$/.test(port) || Number(port) > 65_535) throw new RangeError('No port');
    // Whole addresses are welcome too.
    const givenHost =
      server === undefined
        ? undefined
        : new URL(/^https?:\/\//.test(server) ? server : `https://${String(server)}`).host;
    return { givenHost, isWeb: web === true, port: Number(port) };
  } catch {
    console.error('To use a server of your own, name it: npm start -- --server conf.example.org');
    console.error(`For the client in a browser tab: npm start -- --web --port ${WEB_PORT}`);
    return process.exit(1);
  }
}

const { givenHost, isWeb, port } = readOptions();
installMissing();
const { buildClient, buildPracticeServer, clientFolder } = await import('./build.mjs');

/** The practice server ends with this process, since it notices when nobody listens any more. */
async function startPracticeServer(wantedPort) {
  const child = fork(join(clientFolder, 'practice-server/main.mjs'), ['--port', String(wantedPort)]);
  const [facts] = await Promise.race([once(child, 'message'), once(child, 'exit')]);
  if (!facts?.url) {
    console.error('The practice server could not start: see the lines above.');
    process.exit(1);
  }
  console.log(`The practice server runs at ${facts.url}`);
  return facts;
}

async function startWebPage() {
  // Before the build, which would replace the files under a page that is being served.
  if (!(await isPortFree(port))) {
    console.error(`Port ${port} is taken: end what uses it, or name another one with --port.`);
    process.exit(1);
  }
  const [{ buildWebPage, webFolder }, { serveBrowserPage }] = await Promise.all([
    import('./buildWeb.mjs'),
    import('./browserPage.mjs'),
  ]);
  await Promise.all([buildWebPage(), givenHost ?? buildPracticeServer()]);
  const { url } = await serveBrowserPage(
    webFolder,
    givenHost ? { host: givenHost } : await startPracticeServer(await choosePortBeside(port)),
    port,
  );
  if (!givenHost)
    console.log(`Sign in as "${PRACTICE_ACCOUNT.login}" with the password "${PRACTICE_ACCOUNT.password}".`);
  console.log(`The web page is ready at ${url}`);
}

async function startDesktop() {
  await buildClient();
  const server = givenHost ? { host: givenHost } : await startPracticeServer(await choosePort());
  if (!givenHost) notePort(server.host);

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
}

await (isWeb ? startWebPage() : startDesktop());
