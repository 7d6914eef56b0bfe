/*
 * Plays and shows the streams that arrive from the other side. The container reads the streams,
 * hidden flags and settings, derives the picture-in-picture flags and the sound settings once, and
 * spreads them into up to two video tiles, or into a bare audio element for an audio call. Each
 * tile hands its positioning model to `RemoteVideoPip`, which draws the video and can float it.
 * Sound is taken from the main stream alone, as the content tile is muted.
 */
import { MediaElement, Visualizer } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { getBrowserInfo } from '@pelora/utils';
import { observer } from 'mobx-react-lite';

import { useAutoPictureInPictureTarget } from '../../shared';
import { IN_CALL_TEST_IDS } from '../../test-ids';
import { createCommandRunner } from '../commands';
import type { WithStores } from '../stores';
import { useShortcut } from '../useShortcut';
import type { VideoPositioningSmart } from './createVideoPositioningSmart';
import { type RemoteVideoMedia, RemoteVideoPip } from './RemoteVideoPip';

/**
 * `Tile` must stay the same component between renders: React would remount the video under a new
 * component type.
 */
type Props = WithStores & { Tile: VideoPositioningSmart };
type VideoProps = Props & RemoteVideoMedia & { mediaStream: MediaStream; isMain: boolean };

const logMain = createDebugLogger('RemoteMainVideo');
const logContent = createDebugLogger('RemoteContentedVideo');
const run = createCommandRunner('PositionedRemoteVideo');

/** A hidden tile keeps its element, which plays the call's sound too. */
const PositionedRemoteVideo = observer(function PositionedRemoteVideo({ stores, Tile, isMain, ...media }: VideoProps) {
  const { remoteMediaStore: remote, actionsOrchestrator: keys } = stores;
  // The main tile uses the Alt1 and Alt3 setters and the content tile Alt2 and Alt4, so both can
  // be mounted without taking each other's keys.
  useShortcut(isMain ? keys.setKeyAlt1NextAction : keys.setKeyAlt2NextAction, () =>
    run(isMain ? remote.toggleMainStream : remote.toggleContentedStream),
  );
  return (
    <Tile
      id={media.mediaStream.id}
      isFullCycle={false}
      positionBase="primary-position"
      positionAfterCall="primary-position"
      isHidden={isMain ? remote.isHiddenMainStream : remote.isHiddenContentedStream}
      watermarkVideo={stores.appSettingsState.watermarkVideo}
      renderVideo={({ model }) => (
        <RemoteVideoPip
          {...media}
          model={model}
          requestPictureInPicture={remote.requestPictureInPicture}
          registerEnlargeKey={isMain ? keys.setKeyAlt3NextAction : keys.setKeyAlt4NextAction}
        />
      )}
    />
  );
});

/** What the other side sends: its picture with the sound, or the sound alone, and what is presented. */
export const RemoteMediaContainer = observer(function RemoteMediaContainer(props: Props) {
  const { stores } = props;
  const { mainStream, contentedStream, isHiddenMainStream, isHiddenContentedStream } = stores.remoteMediaStore;
  const { pictureInPictureMode: mode, watermarkVideo, isCompactOrSuperCompactMode } = stores.appSettingsState;
  const isAudioCall = stores.hasAnyAudioCallType();
  // A floating window would show the picture without its watermark.
  const isEnabledPip = !isCompactOrSuperCompactMode && !watermarkVideo;
  // In `always` mode this holds with or without a share, in `presenter` mode only while
  // `hasActiveShare()` does, and in any other mode not at all. Yandex Browser turns it off in
  // every mode.
  const isAutoPip =
    (mode === 'always' || (mode === 'presenter' && stores.hasActiveShare())) && !getBrowserInfo().isYandexBrowser;
  // Visible content takes automatic floating away from the main tile; when content is hidden or
  // absent, the main tile keeps it.
  const isContentVisible = contentedStream !== undefined && !isHiddenContentedStream;

  // Both conditions go in as one here, while the tiles get them apart: floating by button stays
  // possible when only the automatic kind is off.
  useAutoPictureInPictureTarget({
    setAutoPictureInPictureTarget: stores.setAutoPictureInPictureTarget,
    isEnabledPip: isEnabledPip && isAutoPip,
    isAudioCall,
    mainStream,
    isHiddenMainStream,
    contentedStream,
    isHiddenContentedStream,
    testIds: IN_CALL_TEST_IDS,
  });

  // The setting counts to 100 but a media element takes a volume from 0 to 1, so 40 becomes 0.4.
  const sound = {
    muted: stores.appSettingsState.isMutedAudio,
    volume: stores.appSettingsState.volumeAudio / 100,
    sinkId: stores.mediaDevicesStore.state.systemDevices.getSelections().audioOutput.currentDeviceId,
  };
  // Tiles are keyed by stream id, so a new stream mounts a fresh tile instead of inheriting the
  // state of the previous one.
  return (
    <>
      {mainStream && isAudioCall && (
        <div className="call-workspace__sound">
          <MediaElement {...sound} hidden type="audio" mediaStream={mainStream} />
          {!contentedStream && <Visualizer audioTrack={mainStream.getAudioTracks()[0]} />}
        </div>
      )}
      {mainStream && !isAudioCall && (
        <PositionedRemoteVideo
          key={mainStream.id}
          {...props}
          {...sound}
          isMain
          mediaStream={mainStream}
          testid={IN_CALL_TEST_IDS.remoteMediaStream}
          isEnabledPip={isEnabledPip}
          isAutoPictureInPictureEnabled={isAutoPip && !isContentVisible}
          errorHandle={logMain}
        />
      )}
      {contentedStream && (
        <PositionedRemoteVideo
          key={contentedStream.id}
          {...props}
          muted
          transparent
          isMain={false}
          mediaStream={contentedStream}
          testid={IN_CALL_TEST_IDS.remoteContentMediaStream}
          isEnabledPip={isEnabledPip}
          isAutoPictureInPictureEnabled={isAutoPip}
          errorHandle={logContent}
        />
      )}
    </>
  );
});
