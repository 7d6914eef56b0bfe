import { CircularProgress } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { trackToMediaStream } from '@pelora/mediastream';
import { messagesDescriptors as texts } from '@pelora/translations';
import { getBrowserInfo } from '@pelora/utils';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../../shared';
import type { WithStores } from '../stores';
import { useShortcut } from '../useShortcut';
import type { TileModel, VideoPositioningSmart } from './createVideoPositioningSmart';
import { SelfViewPip } from './SelfViewPip';

type Props = WithStores & { Tile: VideoPositioningSmart };

export const ID_USER_MEDIA = 'ID_USER_MEDIA';

const log = createDebugLogger('UserMedia');

function isCroppedCapture(track: MediaStreamTrack): boolean {
  const { deviceId = '', resizeMode }: MediaTrackSettings & { resizeMode?: string } = track.getSettings();
  return /^(window|screen)/.test(deviceId) && resizeMode === 'crop-and-scale';
}

const SelfViewMedia = observer(function SelfViewMedia({ stores, model }: WithStores & { model: TileModel }) {
  const formatMessage = useMessages();
  const { mediaDevicesStore, appState, appSettingsState, remoteMediaStore } = stores;
  const { systemDevices } = mediaDevicesStore.state;
  const { isLoading, videoTrack } = systemDevices.getSelfView();
  const stream = videoTrack && trackToMediaStream(videoTrack);
  if (isLoading) return <CircularProgress active backdrop alignment="center" />;
  if (!videoTrack) return null;

  const setHidden = (isHidden: boolean) => () =>
    mediaDevicesStore.executableActions.setSelfViewHidden.execute(isHidden);
  return (
    <SelfViewPip
      mediaStream={stream}
      mirror={systemDevices.getVideoDeviceSettings().isActiveMirrorViewMode}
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
      onPipOpened={setHidden(true)}
      onPipClosed={setHidden(false)}
      onHide={setHidden(true)}
    />
  );
});

const PositionedSelfView = observer(function PositionedSelfView({ stores, Tile }: Props) {
  const { state, executableActions } = stores.mediaDevicesStore;
  const isHidden = state.systemDevices.hasSelfViewHidden();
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
  const hasCall =
    stores.hasCallStartInProgress() ||
    stores.userConnectionStateStore.state.hasCallInProgressOrPurgatory(false) ||
    stores.sessionConnectionStateStore.state.hasCallInProgressOrPurgatory(true);
  const { isMutedVideo } = stores.mediaDevicesStore.state.systemDevices.getUserMediaSettings();
  return hasCall && !isMutedVideo ? <PositionedSelfView {...props} /> : null;
});
