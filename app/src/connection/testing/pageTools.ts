import { when } from 'mobx';

import type { TestPage } from '../../testing';
import { executeAction } from '../../shared';
import type { ConnectionKind } from '../contracts';

/** The ids of the errors that are on the screen. */
export const shownErrors = ({ root }: TestPage) =>
  root.notificationsStore.shownByType.error.map(({ message }) => message);

/** The ids of all errors so far, also of those that have left the screen. */
export const listedErrors = ({ root }: TestPage) =>
  root.notificationsStore.listed.filter(({ type }) => type === 'error').map(({ message }) => message);

const connectionOf = ({ root }: TestPage, kind: ConnectionKind) =>
  kind === 'user' ? root.userConnectionStateStore : root.sessionConnectionStateStore;

/** Settles when the start is over, well or not. */
export async function dial(page: TestPage, kind: ConnectionKind, conference: string): Promise<void> {
  const { callToServer, connectAndCallToServer } = page.root.callMediaCoordinatorStore.executableActions;
  const order = { connection: connectionOf(page, kind), conference };
  await executeAction(kind === 'user' ? callToServer : connectAndCallToServer, order).catch(() => {});
}

export async function join(page: TestPage, kind: ConnectionKind, conference: string): Promise<void> {
  const { state } = connectionOf(page, kind);
  await when(() => page.root.appState.isLoaded && (kind === 'session' || state.hasConnected()));
  await dial(page, kind, conference);
  await when(() => state.getConferenceToken() !== undefined);
}
