/*
 * Shows the local camera picture during a call. Each layer settles one more condition before the
 * next is mounted: first a call with the camera on, then a valid self view, then a loaded track.
 * The stored hidden flag ties the layers together: the shortcut, the hide button and the floating
 * window write it, and the tile reads it.
 */
import { CircularProgress } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { trackToMediaStream } from '@pelora/mediastream';
import { messagesDescriptors as texts } from '@pelora/translations';
import { getBrowserInfo } from '@pelora/utils';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';

import { useMessages } from '../../shared';
import type { WithStores } from '../stores';
import { useShortcut } from '../useShortcut';
import type { TileModel, VideoPositioningSmart } from './createVideoPositioningSmart';
import { SelfViewPip } from './SelfViewPip';

type Props = WithStores & { Tile: VideoPositioningSmart };

/**
 * A fixed tile id, where the remote tiles use their stream's id; it stays the same when the camera
 * track is replaced.
 */
export const ID_USER_MEDIA = 'ID_USER_MEDIA';

const log = createDebugLogger('UserMedia');

/**
 * True for a captured window or screen that is also cropped and scaled: device id `screen:0:0`
 * with `crop-and-scale` matches, the same id with `none` does not. A track that reports no device
 * id fails the test.
 */
function isCroppedCapture(track: MediaStreamTrack): boolean {
  const { deviceId = '', resizeMode }: MediaTrackSettings & { resizeMode?: string } = track.getSettings();
  return /^(window|screen)/.test(deviceId) && resizeMode === 'crop-and-scale';
}

type MediaProps = WithStores & { model: TileModel };

const SelfViewVideo = observer(function SelfViewVideo({
  stores,
  model,
  videoTrack,
}: MediaProps & { videoTrack: MediaStreamTrack }) {
  const formatMessage = useMessages();
  const { mediaDevicesStore, appState, appSettingsState, remoteMediaStore } = stores;
  const { setSelfViewHidden } = mediaDevicesStore.executableActions;
  const [isFloating, setIsFloating] = useState(false);
  // The flag is stored, and the window may also go with the call or the camera.
  useEffect(() => {
    if (!isFloating) return undefined;
    // Relies on a hidden tile keeping its children mounted: an unmount here would run the cleanup
    // and clear the flag at once.
    setSelfViewHidden.execute(true);
    // Runs when `isFloating` turns false and also on unmount, so the tile is shown again either
    // way.
    return () => setSelfViewHidden.execute(false);
  }, [isFloating, setSelfViewHidden]);
  return (
    <SelfViewPip
      mediaStream={trackToMediaStream(videoTrack)}
      mirror={mediaDevicesStore.state.systemDevices.getVideoDeviceSettings().isActiveMirrorViewMode}
      transparent={isCroppedCapture(videoTrack)}
      isSecondary={model.isSecondaryPosition}
      isEnabledPip={
        appState.componentsManager.hasAvailablePIP() &&
        !appSettingsState.isCompactOrSuperCompactMode &&
        !getBrowserInfo().isMobileDevice
      }
      requestPictureInPicture={remoteMediaStore.requestPictureInPicture}
      hideTitle={formatMessage(texts.hideSelfVideo)}
      errorHandle={log}
      onPipOpened={() => setIsFloating(true)}
      onPipClosed={() => setIsFloating(false)}
      onHide={() => setSelfViewHidden.execute(true)}
    />
  );
});

const SelfViewMedia = observer(function SelfViewMedia(props: MediaProps) {
  const { isLoading, videoTrack } = props.stores.mediaDevicesStore.state.systemDevices.getSelfView();
  // Loading is checked first, so a track that is already there is not drawn until loading ends.
  if (isLoading) return <CircularProgress active backdrop alignment="center" />;
  return videoTrack ? <SelfViewVideo {...props} videoTrack={videoTrack} /> : null;
});

const PositionedSelfView = observer(function PositionedSelfView({ stores, Tile }: Props) {
  const { state, executableActions } = stores.mediaDevicesStore;
  const isHidden = state.systemDevices.hasSelfViewHidden();
  // Stands before the early return because hooks must run in the same order on each render; the
  // key therefore stays taken while the self view is not valid.
  useShortcut(stores.actionsOrchestrator.setKeyAlt0NextAction, () =>
    executableActions.setSelfViewHidden.execute(!isHidden),
  );
  if (!state.systemDevices.getSelfView().isValid) return null;
  return (
    <Tile
      isFullCycle
      id={ID_USER_MEDIA}
      positionBase="secondary-position"
      positionAfterCall={getBrowserInfo().isMobileDevice ? 'hidden-position' : 'secondary-position'}
      isHidden={isHidden}
      isDisabled={!stores.remoteMediaStore.isExistsMediaStreams}
      renderVideo={({ model }) => <SelfViewMedia stores={stores} model={model} />}
    />
  );
});

/** The user's own picture, from the start of a call to its end, while the camera is on. */
export const SelfView = observer(function SelfView(props: Props) {
  const { stores } = props;
  // Any one of the three is enough. A start in progress counts by itself, so the picture can
  // appear before either connection reports a call.
  const hasCall =
    stores.hasCallStartInProgress() ||
    stores.userConnectionStateStore.state.hasCallInProgressOrPurgatory(false) ||
    stores.sessionConnectionStateStore.state.hasCallInProgressOrPurgatory(true);
  const { isMutedVideo } = stores.mediaDevicesStore.state.systemDevices.getUserMediaSettings();
  // Switching the camera off unmounts the whole chain, which also clears the hidden flag if the
  // picture was floating.
  return hasCall && !isMutedVideo ? <PositionedSelfView {...props} /> : null;
});
