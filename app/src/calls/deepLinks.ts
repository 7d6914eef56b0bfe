import { createDebugLogger } from '@pelora/features';
import { PURGATORY_ROOM } from '@pelora/voxlane';
import { when } from 'mobx';

import type { ConnectionState } from '../connection';
import type { ConnectionSettings } from '../connection-profiles';
import { isSameNumber } from '../shared';
import type { Connections, DialedCall } from './contracts';

export type DeepLinkPorts = {
  connectionSettingsStore: Pick<ConnectionSettings, 'displayName' | 'isReadyForConnection' | 'sipServerUrl'>;
  appSettingsState: Readonly<Record<'isWorkspaceMode' | 'isInitialSetupMode' | 'isDeepLinkMode', boolean>>;
  appSettingsCommands: Record<'setDeepLinkMode' | 'setWorkspaceMode', () => Promise<unknown>>;
  userState: Pick<ConnectionState['state'], 'hasFurtherConnected' | 'hasDisconnected'>;
  waitForAuthorization: () => Promise<void>;
  connections: Connections;
  /** As the dial field would. */
  readDialedValue: (text: string) => Partial<Pick<DialedCall, 'conference' | 'sipServerUrl'>>;
  callToServerByLink: (link: string) => Promise<void>;
  /** Ends the waits when the page ends. */
  signal: AbortSignal;
};

const CONNECTION_TIMEOUT = 5000;

const debug = createDebugLogger('callToServerAfterConnect');

/** For what the shell delivers. A link that leads to no call is only logged. */
export const handleDeepLink = (link: string, ports: DeepLinkPorts): Promise<void> =>
  callByDeepLink(link, ports).catch(debug);

async function callByDeepLink(link: string, ports: DeepLinkPorts): Promise<void> {
  if (ports.connectionSettingsStore.displayName) {
    if (ports.appSettingsState.isInitialSetupMode) await ports.appSettingsCommands.setWorkspaceMode();
    if (isLinkForUserConnection(link, ports)) await waitForUserConnection(ports);
  } else {
    // The dialog is there, and may be answered, before the command has settled.
    await Promise.all([waitWorkspaceMode(ports), ports.appSettingsCommands.setDeepLinkMode()]);
  }
  // The link has brought the window forward. Whoever follows it twice wants to be there, and not to hang up.
  const isThere = hasCallTo(link, ports);
  debug(isThere ? 'already there' : 'call');
  if (!isThere) await ports.callToServerByLink(link);
}

/** The call may still be on its way. In a waiting room it isn't there yet, and the link may bring the PIN. */
function hasCallTo(link: string, { connections, connectionSettingsStore, readDialedValue }: DeepLinkPorts): boolean {
  const { conference, sipServerUrl } = readDialedValue(link);
  const linked = `${conference || PURGATORY_ROOM}@${sipServerUrl || connectionSettingsStore.sipServerUrl}`;
  return Object.values(connections).some((connection) => {
    const state = connection.get()?.state;
    if (!state?.hasOutgoingCall() && !state?.hasCallActive()) return false;
    // The server may have moved the call to another room since. Between two people, the room is nobody's number.
    const place = state.hasPeerToPeerCall() ? state.getNumber() : (state.getRoom() ?? state.getNumber());
    return isSameNumber(`${place}@${state.getSipServerUrl()}`, linked);
  });
}

/** The dialog that asks for a name leaves for the workspace, or, when it is cancelled, for the first-run setup. */
function waitWorkspaceMode({ appSettingsState: settings, signal }: DeepLinkPorts): Promise<void> {
  return new Promise((resolve, reject) => {
    // Judged in the change itself: a moment later another link may have opened the dialog again.
    const judge = () => (settings.isWorkspaceMode ? resolve() : reject(new Error('Cancel wait workspace mode')));
    const waitForAnswer = () => when(() => settings.isWorkspaceMode || settings.isInitialSetupMode, judge, { signal });
    when(() => settings.isDeepLinkMode, waitForAnswer, { signal });
  });
}

const linkServer = (link: string) => (link.includes('@') ? link.trim().split(/[@#]/)[1] : undefined);

function isLinkForUserConnection(link: string, { connectionSettingsStore: settings, userState }: DeepLinkPorts) {
  const server = linkServer(link);
  const isOwnServer = !server || server === settings.sipServerUrl;
  return settings.isReadyForConnection && !userState.hasFurtherConnected() && isOwnServer;
}

/** A connection that has given up lets the link go on: the user is then told why there is no call. */
async function waitForUserConnection({ waitForAuthorization, userState, signal }: DeepLinkPorts): Promise<void> {
  const comesTrue = async (predicate: () => boolean) => {
    signal.throwIfAborted();
    return when(predicate, { timeout: CONNECTION_TIMEOUT, signal }).then(
      () => true,
      () => false,
    );
  };
  await waitForAuthorization();
  if (await comesTrue(() => userState.hasFurtherConnected())) return;
  // A slow connection that gets through meanwhile is as good.
  if (await comesTrue(() => userState.hasDisconnected() || userState.hasFurtherConnected())) return;
  throw new Error('connection to voxlane timeout');
}
