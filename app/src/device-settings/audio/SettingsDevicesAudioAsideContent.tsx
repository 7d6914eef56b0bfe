/*
 * Puts together the audio settings screen from a microphone section and a sound section. It keeps
 * no state: the devices come from the store, the app's volume from appSettingsState, and the
 * presenter's view tells which optional microphone controls apply. The children receive these
 * objects and send their changes themselves.
 */
import { Divider, useFormatMessage } from '@pelora/clients-ui';
import { usePropsView } from '@pelora/framework';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { SettingsScreen } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { WithAppVolume, WithDevices } from '../contracts';
import { UserAudioInputChecker } from '../microphone-test/UserAudioInputChecker';
import { Section } from '../Section';
import { AudioInputDevicesList, AudioOutputDevicesList } from './AudioDevicesLists';
import { AudioOutputDevicesTest } from './AudioOutputDevicesTest';
import { AudioSettingsAsidePresenter } from './AudioSettingsAsidePresenter';
import { HardwareInfoAudioInputDevice } from './HardwareInfoAudioInputDevice';
import { EchoCancellation, NoiseSuppression } from './processingSwitches';
import { VolumeAudioInput, VolumeAudioOutput } from './volumeSliders';

type Props = WithDevices & WithAppVolume & { testSoundUrl: string; onClose: () => void };

/**
 * An optional block brings its own leading divider, so a hidden one leaves no doubled line;
 * HardwareInfoAudioInputDevice does the same inside itself. The microphone's volume and echo
 * cancellation share one condition and come and go together. The list of microphones stays in any
 * case, as it has a hint for when there are none. The app's volume goes both to its slider and to
 * the sound test, which keeps the two in step.
 */
export const SettingsDevicesAudioAsideContent = observer(function SettingsDevicesAudioAsideContent({
  store,
  appSettingsState,
  appSettingsCommands,
  testSoundUrl,
  onClose,
}: Props) {
  const formatMessage = useFormatMessage();
  // The view's conditions are called in the markup below, within this observer's render, so that
  // plugging in or removing a microphone updates the section.
  const view = usePropsView(AudioSettingsAsidePresenter, { store });
  return (
    <SettingsScreen
      title={formatMessage(texts.voiceAndSound)}
      testid={TOUR_TEST_IDS.deviceSettings.audioPanel}
      testidTitle={TOUR_TEST_IDS.deviceSettings.audioPanelHeading}
      onBack={onClose}
    >
      <div className="device-settings">
        <Section label={formatMessage(texts.settingsMicrophone)}>
          <AudioInputDevicesList store={store} />
          {view.hasVisibleEchoCancellation() && (
            <>
              <Divider />
              <VolumeAudioInput store={store} />
              <Divider />
              <EchoCancellation store={store} />
            </>
          )}
          {view.hasVisibleNoiseSuppression() && (
            <>
              <Divider />
              <NoiseSuppression store={store} />
            </>
          )}
          <HardwareInfoAudioInputDevice store={store} />
          <Divider />
          <UserAudioInputChecker store={store} appSettingsState={appSettingsState} />
        </Section>
        <Section label={formatMessage(texts.settingsSound)}>
          <AudioOutputDevicesList store={store} />
          <VolumeAudioOutput appSettingsState={appSettingsState} appSettingsCommands={appSettingsCommands} />
          <Divider />
          <AudioOutputDevicesTest store={store} soundUrl={testSoundUrl} volumeAudio={appSettingsState.volumeAudio} />
        </Section>
      </div>
    </SettingsScreen>
  );
});
