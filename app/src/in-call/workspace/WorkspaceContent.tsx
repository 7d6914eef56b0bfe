/*
 * Stacks the layers of the in-call workspace as siblings in one fragment, so the order of the
 * elements is the order of the layers. Both components are MobX observers: they read the stores
 * while rendering and render again when what they read changes. The upper one draws the layers,
 * several of them only under a condition on devices, calls or streams. The lower one draws a
 * whiteboard panel for each connection kind that has an active call. Neither keeps state of its
 * own.
 */
import './workspace.css';

import { Icon, LoaderCall } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';

import { TOUR_TEST_IDS } from '../../test-ids';
import { hasAnyCall, hasDevicesReady, hasModeratorIn } from '../conditions';
import type { WhiteboardSlots, WorkspaceLayerSlots } from '../slots';
import { CONNECTION_KINDS, getConnection, type WithStores } from '../stores';
import { ActionVolumeAudio } from './ActionVolumeAudio';
import type { VideoPositioningSmart } from './createVideoPositioningSmart';
import { DisplayNamePrompt } from './DisplayNamePrompt';
import { RemoteMediaContainer } from './RemoteMediaContainer';
import { SelfView } from './SelfView';

/**
 * The self view and the remote media get the same `Tile`, so both are placed by one video
 * positioning.
 */
type Props = WithStores & { slots: WorkspaceLayerSlots; Tile: VideoPositioningSmart };

/** The layers of the workspace, from the lowest to the highest. */
export const WorkspaceContent = observer(function WorkspaceContent({ stores, slots, Tile }: Props) {
  // Drives two layers, the stage below and the loader above the remote media, so the loader
  // doesn't show without the stage.
  const isCalling = stores.hasBusyOutgoingCall() || stores.userConnectionStateStore.state.hasRedial();
  return (
    <>
      {hasDevicesReady(stores) && stores.appSettingsState.isWorkspaceMode && <slots.HomeScreen />}
      <slots.HomeForms />
      {(isCalling || hasAnyCall(stores)) && <div className="call-workspace__stage" />}
      {stores.streamsStore.isActiveStream && <slots.StreamPlayer />}
      <SelfView stores={stores} Tile={Tile} />
      <slots.ScreenSharePreview />
      <RemoteMediaContainer stores={stores} Tile={Tile} />
      {isCalling && (
        <div className="call-workspace__calling" data-testid={TOUR_TEST_IDS.inCall.overlays.outgoingCallLoader}>
          <LoaderCall active />
          <div className="call-workspace__handset">
            <Icon icon="call" />
          </div>
        </div>
      )}
      {stores.hasAnyCallActive() && hasModeratorIn(stores, 'participantsStore') && <slots.ModerationModals />}
      <ActionVolumeAudio stores={stores} />
      <slots.StopTimeNotices />
      <slots.DisplayNameOverlay />
      <DisplayNamePrompt stores={stores} />
      <slots.InitialSetup />
    </>
  );
});

export const WorkspaceBottomContent = observer(function WorkspaceBottomContent({
  stores,
  slots,
}: WithStores & { slots: WhiteboardSlots }) {
  // Leaves before the loop, so a closed whiteboard reads no connection's state.
  if (!stores.appState.workspaceBottomRouter.isWhiteBoardOpened) return null;
  return CONNECTION_KINDS.map((kind) => {
    // The capital letter matters: JSX takes a capitalized variable for a component and a small one
    // for an HTML tag.
    const Panel = slots[kind];
    return getConnection(stores, kind).state.hasCallActive() && <Panel key={kind} />;
  });
});
