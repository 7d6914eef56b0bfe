/*
 * Draws two short device menus, one for sound and one for the camera, from control components that
 * the caller hands in through `controls`. Both end with the same entry, which calls
 * `onOpenSettings` and is disabled in compact mode. The camera menu reads the stores while it
 * renders and is therefore an observer; the sound menu reads nothing from them itself and passes
 * them on. Opening, closing and holding the camera for these menus happens elsewhere.
 */
import { Divider, List, ListItem } from '@pelora/clients-ui';
import { type MessageDescriptor, messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useMessages, VideoSelfView } from '../../../shared';
import type { DeviceControlSlots } from '../../slots';
import type { WithStores } from '../../stores';

type Props = WithStores & { controls: DeviceControlSlots; onOpenSettings: () => void };

function Caption({ text }: { text: MessageDescriptor }) {
  return <div className="fast-settings__caption">{useMessages()(text)}</div>;
}

/** There is no side column to open in full screen. */
const AllSettings = observer(function AllSettings({
  stores,
  onOpenSettings,
  text,
}: Props & { text: MessageDescriptor }) {
  const formatMessage = useMessages();
  // In compact mode the entry stays in place but is disabled, and the title on the wrapper around
  // it gives the reason. In other modes there is no title.
  const { isCompactMode } = stores.appSettingsState;
  return (
    <div
      className="fast-settings__all"
      title={isCompactMode ? formatMessage(texts.notAvailableInFullScreen) : undefined}
    >
      <Divider />
      <List compact>
        <ListItem disabled={isCompactMode} onClick={onOpenSettings}>{`${formatMessage(text)}...`}</ListItem>
      </List>
    </div>
  );
});

/**
 * Only displays the preview track. The track is acquired and released by
 * `UserMediaActionsStore.start` while the flag `isOpenFastSettingsCam` is set. As an observer of
 * its own it can redraw for a new track without the whole menu.
 */
const CamFastPreview = observer(function CamFastPreview({ stores }: WithStores) {
  const { systemDevices } = stores.mediaDevicesStore.state;
  const { previewTrack, isLoading } = systemDevices.getVideoPreview();
  const { isActiveMirrorViewMode } = systemDevices.getVideoDeviceSettings();
  return (
    <VideoSelfView videoTrack={previewTrack} isLoading={isLoading} isActiveMirrorViewMode={isActiveMirrorViewMode} />
  );
});

export function MicFastSettings(props: Props) {
  const { controls } = props;
  return (
    <div className="fast-settings">
      <Caption text={texts.mic} />
      <controls.AudioInputDevicesList withoutLine />
      <controls.UserAudioInputLevel />
      <Divider />
      <Caption text={texts.sound} />
      <controls.AudioOutputDevicesList withoutLine />
      <controls.VolumeAudioOutput />
      <AllSettings {...props} text={texts.audioSettings} />
    </div>
  );
}

export const CamFastSettings = observer(function CamFastSettings(props: Props) {
  const { stores, controls, onOpenSettings } = props;
  const { componentsManager } = stores.appState;
  const { systemDevices, videoBackground } = stores.mediaDevicesStore.state;
  // Blur is offered only with a camera present, and background videos only when at least one
  // source is stored, so an empty list hides that control. Replacing by an image depends on its
  // mode alone.
  const hasCamera = systemDevices.getVideoDeviceSettings().isAvailable;
  const hasVideos = videoBackground.getState().videoSources.length > 0;
  return (
    <div className="fast-settings">
      <Caption text={texts.cam} />
      <controls.VideoDevicesList withoutLine />
      <CamFastPreview stores={stores} />
      {componentsManager.hasAvailableBlurBackgroundMode() && hasCamera && <controls.BlurBackgroundMode />}
      {componentsManager.hasAvailableReplaceBackgroundImageMode() && (
        <controls.ReplaceBackgroundImageModeFast onChangeWithoutImage={onOpenSettings} />
      )}
      {componentsManager.hasAvailableReplaceBackgroundVideoMode() && hasVideos && (
        <controls.ReplaceBackgroundVideoModeFast />
      )}
      <AllSettings {...props} text={texts.videoSettings} />
    </div>
  );
});
