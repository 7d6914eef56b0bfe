import type { ConnectionKind } from '../connection';
import { getConnection, type InCallStores } from './stores';

/** The connection's call is being placed, waits in a waiting room, or is up. */
export function hasCallPresence(stores: InCallStores, kind: ConnectionKind): boolean {
  const { state } = getConnection(stores, kind);
  const isBeingPlaced = kind === 'user' ? state.hasBusyOutgoingCall() : state.hasBusyOutgoingConnectAndCall();
  return isBeingPlaced || state.hasPurgatoryActive() || state.hasCallActive();
}

export const hasSendingMedia = (stores: InCallStores, kind: ConnectionKind) =>
  getConnection(stores, kind).state.getCallSessionSnapshot().isAvailableSendingMedia;

/** An interpreter has channels to work with. Without any, she takes part like everybody else. */
export function hasInterpretedCall({
  profileStore,
  userConnectionStateStore: { state },
}: Pick<InCallStores, 'profileStore' | 'userConnectionStateStore'>): boolean {
  const { isInterpreter, channelsSettings } = profileStore.state.data;
  return isInterpreter && channelsSettings.isAvailable && state.hasCallActive() && !state.hasPeerToPeerCall();
}

export function hasAnyCall(stores: InCallStores): boolean {
  const user = stores.userConnectionStateStore.state;
  const session = stores.sessionConnectionStateStore.state;
  const isSessionUp = session.hasConnecting() || session.hasConnected() || session.hasCallInProgress();
  return isSessionUp || user.hasPeerToPeerCall() || user.hasCallInProgress() || user.hasRedial();
}

/** Call bar and call band are shown. An interpreter at work has others. */
export const hasCallScreen = (stores: InCallStores) => hasAnyCall(stores) && !hasInterpretedCall(stores);

export const hasStreamScreen = ({ streamsStore, userConnectionStateStore }: InCallStores) =>
  streamsStore.isActiveStream && !userConnectionStateStore.state.hasCallInProgress();

export const hasDevicesReady = ({ appSettingsState, mediaDevicesStore }: InCallStores) =>
  !appSettingsState.isDeepLinkMode &&
  !appSettingsState.isInitialSetupMode &&
  mediaDevicesStore.state.systemDevices.getStatus() !== 'initial';

export const hasModeratorIn = (stores: InCallStores, list: 'participantsStore' | 'streamParticipantsStore') =>
  stores[list].hasModerator(stores.userConnectionStateStore.state.getUser());
