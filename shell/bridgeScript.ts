// Runs in the page before the page's own scripts. Bundled into one plain script that the shell hands to the platform.
import type { BridgePort } from '@pelora/desktop';
import type { ShellEvents } from '@pelora/shell-bridge';

import { watchForStrayKeys } from './lib/bridge/ignoreStrayKeys';
import { resolveShellApi } from './lib/bridge/resolveShellApi';

/** In scope of this script alone. */
declare const bridgePort: BridgePort;

const logChannel: keyof ShellEvents = 'log';
bridgePort.on(logChannel, (line) => console.info('[shell]', line));

watchForStrayKeys();
globalThis.shellApi = resolveShellApi(bridgePort, navigator.platform);
