// The first lines of the client: what it is and where its files lie, then the platform, then its life.
import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';

import { connectToBus, findSessionBus, runOnChromium, type ShellPlatform } from '@pelora/desktop';
import type { BridgeStartData } from '@pelora/shell-bridge';

import { configuration, PRODUCT_NAME } from './configuration';
import { ConfirmedCertificates } from './lib/certificates';
import { createApp } from './lib/createApp';
import { getConfigORMAFromFile } from './lib/directory';
import { resolveGetLog } from './lib/getLog';
import { readPasswordStoreKey } from './lib/security/passwordStoreKey';
import { getClientSettingsConfig } from './lib/settings';
import { errorToJson } from './utils/errorToJson';
import { LogFile, MAIN_LOG } from './utils/logFile';
import { osInfo } from './utils/osInfo';
import type { ShellLog } from './utils/shellLog';
import { createStartMarks } from './utils/startMarks';

const firstLineAt = Date.now();
const { name, version, userAgent, deepLinkingProtocol, appId } = configuration;

/** Holds the shell, its bridge script, the pages, the icons and the release notes, each in a folder of its own. */
const applicationFolder = join(dirname(fileURLToPath(import.meta.url)), '..');
const origin = 'https://client.pelora';
const bridgePath = join(applicationFolder, 'bridge/bridge.js');
const iconFolder = join(applicationFolder, 'public/icons');

/** The start script names the server to use, and its certificate when that is the practice server's. */
const {
  PELORA_SERVER: server,
  PELORA_SERVER_FINGERPRINT: fingerprint,
  PELORA_DEBUGGING_PORT: debuggingPort,
  PELORA_EXIT_TIMEOUT: exitTimeout,
  PELORA_DEVTOOLS: devTools,
} = process.env;

let shellLog: ShellLog | undefined;
let logPath = '';

function start(platform: ShellPlatform) {
  const { userData, logs } = platform.application.folders;
  logPath = join(logs, MAIN_LOG);
  const getLog = resolveGetLog(version, new LogFile(logs));
  const log = getLog();
  shellLog = log;
  process.on('uncaughtException', (error) => log.info(`uncaught exception: ${errorToJson(error)}`));
  const mark = createStartMarks(log, performance.timeOrigin);
  mark('shell started', firstLineAt);

  // Tests drive the page through it.
  if (debuggingPort) platform.application.appendSwitch('remote-debugging-port', debuggingPort);

  const confirmedCertificates = new ConfirmedCertificates();
  if (server && fingerprint) confirmedCertificates.add(server, fingerprint);
  const { feedURL, ...clientSettings } = getClientSettingsConfig(userData);

  createApp({
    platform,
    osInfo,
    getLog,
    mark,
    version,
    title: `${name} v${version}`,
    argv: process.argv,
    protocol: deepLinkingProtocol,
    appId,
    startUrl: `${origin}/index.html`,
    loaderUrl: pathToFileURL(join(applicationFolder, 'desktop-client-loader-build/index.html')).href,
    userAgent,
    bridge: { path: bridgePath, source: readFileSync(bridgePath, 'utf8') },
    async readBridgeStartData() {
      const readKey = readPasswordStoreKey({ folder: userData, connect: connectToSessionBus, log });
      const [configORMA, passwordStoreKey] = await Promise.all([getConfigORMAFromFile(log), readKey]);
      return {
        version,
        ...(server ? provideServer(server, clientSettings) : clientSettings),
        configORMA,
        passwordStoreKey,
      };
    },
    confirmedCertificates,
    iconFolder,
    releaseNotesBasePath: join(applicationFolder, 'releaseNotes'),
    feedURL,
    isOpenDevTools: Boolean(devTools),
    exitTimeout: exitTimeout ? Number(exitTimeout) : undefined,
    onFirstScreen: () => console.log(`${name} ${version} is ready`),
  });
}

/** The named server is the first one that the page uses, whatever its user has chosen before. */
function provideServer(host: string, { clientSettingsFromShell: values, ...rest }: BridgeStartData): BridgeStartData {
  const serverUrl = { value: host, overwriteUserSettings: true };
  return {
    shellCacheVersion: 1,
    ...rest,
    clientSettingsFromShell: { ...values, profile: { ...values?.profile, serverUrl } },
  };
}

async function connectToSessionBus() {
  const address = findSessionBus(process.env);
  return address === undefined ? undefined : connectToBus((text) => shellLog?.warn(text), address);
}

const running = runOnChromium(
  {
    name: PRODUCT_NAME,
    pages: { origin, folder: join(applicationFolder, 'desktop-client-web-build') },
    icon: join(iconFolder, 'icon.png'),
    warn: (text) => (shellLog ?? console).warn(text),
  },
  start,
);
// Not awaited here: what is loaded later imports from this module, and would wait for its end.
running.then(
  (code) => {
    process.exitCode = code;
    if (code !== 0) console.error(`${name} could not start. ${logPath} tells why.`);
  },
  (error: unknown) => {
    console.error(error);
    process.exitCode = 1;
  },
);
