/*
 * Lays out the camera screen: the self view first, then the lists of cameras and resolutions, then
 * further settings. The presenter's projection says what the camera allows at the moment, and the
 * flags among the props say what is offered. A background mode or the extended settings button
 * needs both to agree, whereas the mirror switch depends on the projection alone.
 */
import { Divider, useFormatMessage } from '@pelora/clients-ui';
import { usePropsView } from '@pelora/framework';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { SettingsScreen, VideoSelfView } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import {
  BlurBackgroundMode,
  ReplaceBackgroundImageMode,
  ReplaceBackgroundVideoMode,
} from '../background/backgroundModes';
import { ExtendedVideoSettingsButton } from '../camera-controls/ExtendedVideoSettingsButton';
import type { WithDevices, WithKeyboard } from '../contracts';
import { Section } from '../Section';
import { MirrorViewMode } from './MirrorViewMode';
import { ResolutionsList } from './ResolutionsList';
import { VideoDevicesList } from './VideoDevicesList';
import { VideoSettingsPresenter } from './VideoSettingsPresenter';

type Props = WithDevices &
  WithKeyboard & {
    /**
     * Not enough by itself: the button also needs available video settings and a real track to
     * control.
     */
    isAvailablePTZ: boolean;
    isBlurBackgroundMode: boolean;
    isReplaceBackgroundImageMode: boolean;
    isReplaceBackgroundVideoMode: boolean;
    onClose: () => void;
  };

export const SettingsDevicesVideoAsideContent = observer(function SettingsDevicesVideoAsideContent({
  store,
  actionsOrchestrator,
  onClose,
  ...offered
}: Props) {
  const formatMessage = useFormatMessage();
  // Brings more than data: the presenter's `init` acquires the video preview, and the function it
  // returns releases it.
  const { getProjection } = usePropsView(VideoSettingsPresenter, { store });
  // `extendedSettings` is undefined without a real track, which hides its button. The track's id
  // is the button's key, so when the camera delivers another track, React mounts a new button
  // instead of keeping the state that belonged to the old one.
  const { preview, extendedSettings, isResolutionDisabled, showRealVideoSettings } = getProjection();
  return (
    <SettingsScreen
      title={formatMessage(texts.camera)}
      testid={TOUR_TEST_IDS.deviceSettings.videoPanel}
      testidTitle={TOUR_TEST_IDS.deviceSettings.videoPanelHeading}
      onBack={onClose}
    >
      <div className="device-settings">
        <VideoSelfView {...preview} />
        <Section label={formatMessage(texts.cameraSettings)}>
          <VideoDevicesList store={store} />
          <ResolutionsList store={store} disabled={isResolutionDisabled} />
          {showRealVideoSettings && (
            <>
              {offered.isAvailablePTZ && extendedSettings && (
                <ExtendedVideoSettingsButton
                  key={extendedSettings.videoTrack.id}
                  {...extendedSettings}
                  actionsOrchestrator={actionsOrchestrator}
                />
              )}
              <Divider />
              <MirrorViewMode store={store} />
              {offered.isBlurBackgroundMode && <BlurBackgroundMode store={store} />}
              {offered.isReplaceBackgroundImageMode && <ReplaceBackgroundImageMode store={store} />}
              {offered.isReplaceBackgroundVideoMode && <ReplaceBackgroundVideoMode store={store} />}
            </>
          )}
        </Section>
      </div>
    </SettingsScreen>
  );
});
