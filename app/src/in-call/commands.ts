import { createDebugLogger } from '@pelora/features';

import type { ConnectionKind } from '../connection';
import { createToggleHandler, executeAction, runCallAction } from '../shared';
import { getConnection, type InCallStores } from './stores';

/** Starts commands that nobody waits for. One that fails is logged under `name`, and its control stays as it is. */
export function createCommandRunner(name: string): (command: () => unknown) => void {
  return createToggleHandler(createDebugLogger(name))((command: () => unknown) => command());
}

const run = createCommandRunner('callOrchestrator: hangUp');

/** The call switch knows no call during a redial, and would leave the request waiting. */
export function hangUp(stores: InCallStores, kind: ConnectionKind): void {
  const { state, executableActions } = getConnection(stores, kind);
  if (kind === 'user' && !state.hasRedial()) run(stores.requestHangUp);
  else run(() => runCallAction(executableActions.hangUp));
}

/** While camera and microphone are being opened, which can take long, no connection has a call yet. */
export function giveUpCallStart({ callMediaCoordinatorStore }: InCallStores): void {
  run(() => executeAction(callMediaCoordinatorStore.executableActions.hangUpCall, undefined));
}
