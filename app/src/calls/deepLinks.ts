import { isSameServerOrigin } from '@pelora/auth-service';
import { createDebugLogger } from '@pelora/features';
import { msPerMinute } from '@pelora/utils';
import { PURGATORY_ROOM } from '@pelora/voxlane';
import { when } from 'mobx';

import type { ConnectionState } from '../connection';
import type { ConnectionSettings } from '../connection-profiles';
import { isSameNumber, type Notificator, prepareCall, type CallPreparationPorts, watchSeconds } from '../shared';
import type { Connections, DialedCall } from './contracts';

/** As the dial field would. */
type ReadDialedValue = (text: string) => Partial<Pick<DialedCall, 'conference' | 'sipServerUrl'>>;

export type AccountCallPorts = CallPreparationPorts & {
  connectionSettingsStore: Pick<ConnectionSettings, 'isReadyForRegistration' | 'sipServerUrl'>;
  getUserState: () => Pick<ConnectionState['state'], 'hasFurtherConnected' | 'getConnectionSnapshot'> | undefined;
  readDialedValue: ReadDialedValue;
  callErrors: Pick<Notificator['call']['errors'], 'callIsNotAvailable'>;
};

export type DeepLinkPorts = {
  connectionSettingsStore: Pick<ConnectionSettings, 'displayName' | 'sipServerUrl'>;
  appSettingsState: Readonly<Record<'isWorkspaceMode' | 'isInitialSetupMode' | 'isDeepLinkMode', boolean>>;
  appSettingsCommands: Record<'setDeepLinkMode' | 'setWorkspaceMode', () => Promise<unknown>>;
  connections: Connections;
  readDialedValue: ReadDialedValue;
  callWhenConnected: (number: string, call: () => Promise<void>) => Promise<void>;
  callToServerByLink: (link: string) => Promise<void>;
  /** Ends the wait for a name when the page ends. */
  signal: AbortSignal;
};

const CONNECTION_TIMEOUT = 5 * msPerMinute;

const debug = createDebugLogger('callToServerAfterConnect');

/** For what the shell delivers. A link that leads to no call is only logged. */
export const handleDeepLink = (link: string, ports: DeepLinkPorts): Promise<void> =>
  callByDeepLink(link, ports).catch(debug);

async function callByDeepLink(link: string, ports: DeepLinkPorts): Promise<void> {
  if (ports.connectionSettingsStore.displayName) {
    if (ports.appSettingsState.isInitialSetupMode) await ports.appSettingsCommands.setWorkspaceMode();
  } else {
    // The dialog is there, and may be answered, before the command has settled.
    await Promise.all([waitWorkspaceMode(ports), ports.appSettingsCommands.setDeepLinkMode()]);
  }
  await ports.callWhenConnected(link, async () => {
    // The link has brought the window forward. Whoever follows it twice wants to be there, and not to hang up.
    const isThere = hasCallTo(link, ports);
    debug(isThere ? 'already there' : 'call');
    if (!isThere) await ports.callToServerByLink(link);
  });
}

/** The call may still be on its way. In a waiting room it isn't there yet, and the link may bring the PIN. */
function hasCallTo(link: string, { connections, connectionSettingsStore, readDialedValue }: DeepLinkPorts): boolean {
  const { conference, sipServerUrl } = readDialedValue(link);
  const linkedServer = sipServerUrl || connectionSettingsStore.sipServerUrl;
  return Object.values(connections).some((connection) => {
    const state = connection.get()?.state;
    if (!state?.hasOutgoingCall() && !state?.hasCallActive()) return false;
    // The server may have moved the call to another room since. Between two people, the room is nobody's number.
    const place = state.hasPeerToPeerCall() ? state.getNumber() : (state.getRoom() ?? state.getNumber());
    return (
      isSameNumber(place, conference || PURGATORY_ROOM) && isSameServerOrigin(state.getSipServerUrl(), linkedServer)
    );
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

/**
 * For calls that nobody dials on the spot. One that leads to the account's own server waits for the account's connection: without
 * it, the server would take the user for a guest.
 */
export async function callWhenConnected(
  number: string,
  call: () => Promise<void>,
  ports: AccountCallPorts,
): Promise<void> {
  const { connectionSettingsStore: settings, readDialedValue } = ports;
  const { sipServerUrl } = readDialedValue(number);
  const isForAccount =
    settings.isReadyForRegistration && (!sipServerUrl || isSameServerOrigin(sipServerUrl, settings.sipServerUrl));
  const hasConnected = () => {
    const user = ports.getUserState();
    // A call that goes on, or is to be placed again, counts as connected without a network too.
    return user?.getConnectionSnapshot().state === 'connection:established' && user.hasFurtherConnected();
  };
  if (isForAccount && !hasConnected())
    await prepareCall(ports, (signal) => waitForConnection(hasConnected, signal, ports));
  await call();
}

async function waitForConnection(hasConnected: () => boolean, signal: AbortSignal, { callErrors }: AccountCallPorts) {
  const tooLate = new AbortController();
  const endsAt = Date.now() + CONNECTION_TIMEOUT;
  const stopWatching = watchSeconds(() => Date.now() >= endsAt && tooLate.abort());
  try {
    await when(hasConnected, { signal: AbortSignal.any([signal, tooLate.signal]) });
  } catch (error) {
    if (tooLate.signal.aborted) void callErrors.callIsNotAvailable.show();
    throw error;
  } finally {
    stopWatching();
  }
}
