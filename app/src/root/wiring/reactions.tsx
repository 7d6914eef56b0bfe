/*
 * Gives each kind of room the ports for its service channel and builds the two late views that use
 * them: the sender in the bar and the overlay. One channel and one table serve all rooms.
 * `createRoomChannels` must run before either view is created, since both take `roomChannelPorts`;
 * the sender picks one kind from it, and the overlay takes the whole record.
 */
import { ServiceChannel } from '@pelora/service-channel';
import { observer } from 'mobx-react-lite';
import type { ComponentType } from 'react';

import type { ConnectionState } from '../../connection';
import type { BarAction, RoomKind } from '../../in-call';
import type { FooterProps } from '../../layout';
import { createServiceChannelTable, type ReactionsPorts, ROOM_EVENT } from '../../reactions';
import { createLateView } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import { construct } from '../ownership';
import type { Needs } from '../parts';

declare module '../parts' {
  interface Parts {
    /** What `useRoomServiceChannel` takes, for each kind of room. */
    roomChannelPorts: Record<RoomKind, ReactionsPorts>;
  }
}

/**
 * Both views go through this import. The module is evaluated once, and a later call resolves to
 * the same module.
 */
const loadViews = () => import('../../reactions/late');

export function createRoomChannels(
  parts: Needs<
    | 'applicationPage'
    | 'constructOwned'
    | 'getActiveAccessToken'
    | 'onChangeActiveTokens'
    | 'userConnectionStateStore'
    | 'sessionConnectionStateStore'
    | 'connectionSettingsStore'
    | 'hasAvailableRegularAuth'
    | 'getActiveStreamNumber'
  >,
): Needs<'roomChannelPorts'> {
  // The channel is placed under the page's root together with its disposal, whereas the table
  // built on it goes through `constructOwned`.
  const serviceChannel = construct(parts.applicationPage.root, (reservation) => {
    const channel = new ServiceChannel([ROOM_EVENT]);
    return reservation.own(channel, () => channel.dispose());
  });
  const table = parts.constructOwned(() => createServiceChannelTable({ coreApi: { serviceChannel } }));
  // The state's methods are passed as bare references, so they must work when called without their
  // object. `getOrAdd` is the same for every room, which makes the rooms share one table.
  const portsOf = ({ state }: ConnectionState): ReactionsPorts => ({
    getServiceChannel: table.state.getOrAdd,
    getActiveAccessToken: parts.getActiveAccessToken,
    onChangeActiveTokens: parts.onChangeActiveTokens,
    getAuthorId: state.getAuthorId,
    getAuthorizationUser: state.getAuthorizationUser,
    getRoom: state.getRoom,
    getServerUrl: state.getSipServerUrl,
  });
  const user = portsOf(parts.userConnectionStateStore);
  // A stream has no connection state of its own here. It keeps the author and the authorization
  // user of the user connection and replaces the room and the server address. The spread has to
  // come first, or it would overwrite the replacements.
  const stream = {
    ...user,
    getRoom: parts.getActiveStreamNumber,
    // Without regular authorization the stream has no server address, even when the connection
    // settings contain one.
    getServerUrl: () => (parts.hasAvailableRegularAuth() ? parts.connectionSettingsStore.getSipServerUrl() : undefined),
  };
  return { roomChannelPorts: { user, session: portsOf(parts.sessionConnectionStateStore), stream } };
}

export function createReactionsSender({ roomChannelPorts }: Needs<'roomChannelPorts'>, kind: RoomKind): BarAction {
  const { button, picker } = TOUR_TEST_IDS.reactions;
  // The ids are picked once for the given kind, so senders for different rooms can be told apart
  // in tests.
  const testIds = { button: button[kind], picker: picker[kind] };
  return createLateView(async () => {
    const { ReactionsSender } = await loadViews();
    return ({ onShowReactionsPanel }: FooterProps) => (
      <ReactionsSender ports={roomChannelPorts[kind]} testIds={testIds} onShowReactionsPanel={onShowReactionsPanel} />
    );
  });
}

export function createReactionsOverlay({
  roomChannelPorts,
  storeMap,
  appState,
  appSettingsState,
  hasActiveCallOrStream,
}: Needs<'roomChannelPorts' | 'storeMap' | 'appState' | 'appSettingsState' | 'hasActiveCallOrStream'>): ComponentType {
  // Handed to the layer as a function, so a change to super compact mode can take effect without
  // building the overlay again.
  const hasOfferedReactions = () =>
    appState.componentsManager.hasAvailableReactions() && !appSettingsState.isSuperCompactMode;
  // Created once, outside the slot. Made during rendering, it would be a new component type each
  // time, and React would mount the layer afresh.
  const Layer = createLateView(async () => {
    const { ReactionsLayer } = await loadViews();
    return () => (
      <ReactionsLayer stores={storeMap} ports={roomChannelPorts} hasOfferedReactions={hasOfferedReactions} />
    );
  });
  // The slot is there from the start, which must not load the layer.
  return observer(function ReactionsSlot() {
    // When the last call or stream ends, the slot renders nothing and the layer is unmounted.
    return hasActiveCallOrStream() ? <Layer /> : null;
  });
}
