// The first lines of the client: what it is and where its files lie, then the platform, then its life.
import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';

import { BROWSER_LOST, connectToBus, findSessionBus, runOnChromium, type ShellPlatform } from '@pelora/desktop';
import type { BridgeStartData } from '@pelora/shell-bridge';

import { configuration, PRODUCT_NAME } from './configuration';
import { ConfirmedCertificates } from './lib/certificates';
import { createApp } from './lib/createApp';
import { getConfigORMAFromFile } from './lib/directory';
import { resolveGetLog } from './lib/getLog';
import { readPracticeStart } from './lib/practiceStart';
import { readPasswordStoreKey } from './lib/security/passwordStoreKey';
import { getClientSettingsConfig } from './lib/settings';
import { errorToJson } from './utils/errorToJson';
import { explainFailedStart } from './utils/explainFailedStart';
import { LogFile, MAIN_LOG } from './utils/logFile';
import { osInfo } from './utils/osInfo';
import type { ShellLog } from './utils/shellLog';
import { createStartMarks } from './utils/startMarks';

const firstLineAt = Date.now();
// Takes the command line's place in the list of processes: every user of the computer would read a link's PIN there.
process.title = PRODUCT_NAME;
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
  PELORA_TEST_SWITCHES: testSwitches,
  PELORA_TEST_LAST_VERSION: lastVersion,
  PELORA_EXIT_TIMEOUT: exitTimeout,
  PELORA_DEVTOOLS: devTools,
} = process.env;
const ownServer = server && fingerprint ? { origin: server, fingerprint256: fingerprint } : undefined;
const practice = readPracticeStart(process.argv, process.env);
// The programs that the client starts have no business with the password.
delete process.env.PELORA_ACCOUNT;

let shellLog: ShellLog | undefined;
let logFile: LogFile | undefined;
let logPath = '';

function start(platform: ShellPlatform) {
  const { userData, logs } = platform.application.folders;
  logPath = join(logs, MAIN_LOG);
  logFile = new LogFile(logs);
  const getLog = resolveGetLog(version, logFile);
  const log = getLog();
  shellLog = log;
  process.on('uncaughtException', (error) => log.info(`uncaught exception: ${errorToJson(error)}`));
  const mark = createStartMarks(log, performance.timeOrigin);
  mark('shell started', firstLineAt);

  // Tests drive the page through it.
  if (debuggingPort) platform.application.appendSwitch('remote-debugging-port', debuggingPort);
  // They also invent its camera, microphone and screen: one "--name" or "--name=value" a line.
  for (const [, switchName = '', value] of (testSwitches ?? '').matchAll(/^--([^=\n]+)(?:=(.*))?$/gm))
    platform.application.appendSwitch(switchName, value);

  const confirmedCertificates = new ConfirmedCertificates(ownServer);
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
      const readDirectory = practice?.configORMA ?? getConfigORMAFromFile(log);
      const [configORMA, passwordStoreKey] = await Promise.all([readDirectory, readKey]);
      return {
        version,
        ...(server && !practice?.configORMA ? provideServer(server, clientSettings) : clientSettings),
        configORMA,
        passwordStoreKey,
        // A test's client is new, yet mostly stands for one that has shown its tour long ago.
        assumedLastVersion: lastVersion === 'current' ? version : lastVersion,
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
  if (address === undefined) return undefined;
  const bus = await connectToBus((text) => shellLog?.warn(text), address);
  // A client that has ended waits for nobody to unlock the key ring.
  const close = () => bus?.close();
  running.then(close, close);
  return bus;
}

const running = runOnChromium(
  {
    name: PRODUCT_NAME,
    ...practice?.hostOptions,
    ownServer: ownServer?.origin,
    pages: { origin, folder: join(applicationFolder, 'desktop-client-web-build') },
    icon: join(iconFolder, 'icon.png'),
    onHandedOver: () => console.log(`${name} runs already. To start what was built since, quit it first.`),
    warn: (text) => (shellLog ?? console).warn(text),
  },
  start,
);
const tellFailure = (error?: unknown) =>
  console.error(`${name} could not start: ${explainFailedStart({ error, logPath, logFailure: logFile?.failure })}`);
// Not awaited here: what is loaded later imports from this module, and would wait for its end.
running.then(
  (code) => {
    process.exitCode = code;
    if (code === BROWSER_LOST) console.error(`${name} had to end, since Chromium did: ${logPath} tells why.`);
    else if (code !== 0) tellFailure();
  },
  (error: unknown) => {
    shellLog?.info(`failed to start: ${errorToJson(error)}`);
    tellFailure(error);
    process.exitCode = 1;
  },
);
