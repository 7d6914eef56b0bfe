// The first lines of the client: what it is and where its files lie, then the platform, then its life.
import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

import { connectToBus, findSessionBus, runOnChromium, type ShellPlatform } from '@pelora/desktop';
import type { BridgeStartData } from '@pelora/shell-bridge';

import { configuration, PRODUCT_NAME } from './configuration';
import { createApp } from './lib/createApp';
import { ConfirmedCertificates } from './lib/security/confirmedCertificates';
import { readPasswordStoreKey } from './lib/security/passwordStoreKey';
import { LogFile } from './utils/logFile';
import { createShellLog, type ShellLog } from './utils/shellLog';
import { createStartMarks } from './utils/startMarks';

const firstLineAt = Date.now();
const { name, version, userAgent } = configuration;

/** Holds the shell, its bridge script, the page and the icons, each in a folder of its own. */
const applicationFolder = join(dirname(fileURLToPath(import.meta.url)), '..');
const origin = 'https://client.pelora';
const bridgePath = join(applicationFolder, 'bridge/bridge.js');

/** The start script names the server to use, and its certificate when that is the practice server's. */
const {
  PELORA_SERVER: server,
  PELORA_SERVER_FINGERPRINT: fingerprint,
  PELORA_DEBUGGING_PORT: debuggingPort,
} = process.env;

let shellLog: ShellLog | undefined;

function start(platform: ShellPlatform) {
  const { userData, logs } = platform.application.folders;
  const log = createShellLog(version, new LogFile(logs));
  shellLog = log;
  const mark = createStartMarks(log, performance.timeOrigin);
  mark('shell started', firstLineAt);

  // Tests drive the page through it.
  if (debuggingPort) platform.application.appendSwitch('remote-debugging-port', debuggingPort);

  const confirmedCertificates = new ConfirmedCertificates();
  if (server && fingerprint) confirmedCertificates.add(server, fingerprint);
  const bridgeStartData: BridgeStartData = {
    version,
    clientSettingsFromShell: server
      ? { profile: { serverUrl: { value: server, overwriteUserSettings: true } } }
      : undefined,
  };

  createApp({
    platform,
    log,
    mark,
    title: `${name} v${version}`,
    startUrl: `${origin}/index.html`,
    userAgent,
    bridge: { path: bridgePath, source: readFileSync(bridgePath, 'utf8') },
    bridgeStartData,
    readPasswordStoreKey: () => readPasswordStoreKey({ folder: userData, connect: connectToSessionBus, log }),
    confirmedCertificates,
    onFirstScreen: () => console.log(`${name} ${version} is ready`),
  });
}

async function connectToSessionBus() {
  const address = findSessionBus(process.env);
  return address === undefined ? undefined : connectToBus((text) => shellLog?.warn(text), address);
}

process.exitCode = await runOnChromium(
  {
    name: PRODUCT_NAME,
    pages: { origin, folder: join(applicationFolder, 'desktop-client-web-build') },
    icon: join(applicationFolder, 'public/icons/icon.png'),
    warn: (text) => (shellLog ?? console).warn(text),
  },
  start,
);
