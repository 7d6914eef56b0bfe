/*
 * Lets the user choose the microphone and the speakers. Both components take the devices and the
 * current choice from the store while rendering, and send a new choice back as a command after
 * logging it, keeping nothing themselves. The microphones go through DevicesList, which refreshes
 * them on mounting and shows a hint when there are none; the speakers go straight to DeviceSelect.
 */
import { DeviceSelect, useFormatMessage } from '@pelora/clients-ui';
import { createUserLogger } from '@pelora/features';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { DevicesList, type DevicesListProps, toDeviceOptions } from '../DevicesList';

const logInput = createUserLogger('AudioInputDevicesList');
const logOutput = createUserLogger('AudioOutputDevicesList');

export const AudioInputDevicesList = observer(function AudioInputDevicesList({ store, withoutLine }: DevicesListProps) {
  const formatMessage = useFormatMessage();
  // The getters are called during render, which is what lets the observer notice new devices and
  // selections.
  const { getDevices, getSelections } = store.state.systemDevices;
  return (
    <DevicesList
      store={store}
      kind="audio"
      title={formatMessage(texts.mic)}
      hint={formatMessage(texts.audioInputDevicesAreNotAvailable)}
      items={toDeviceOptions(getDevices().audioInput)}
      selectedId={getSelections().audioInput.currentDeviceId}
      withoutLine={withoutLine}
      onChange={(deviceId) => {
        logInput('Audio input device changed', deviceId);
        store.executableActions.selectAudioInputDevice.execute(deviceId);
      }}
    />
  );
});

export const AudioOutputDevicesList = observer(function AudioOutputDevicesList({
  store,
  withoutLine,
}: DevicesListProps) {
  const formatMessage = useFormatMessage();
  const { getDevices, getSelections } = store.state.systemDevices;
  const speakers = toDeviceOptions(getDevices().audioOutput);
  // Browsers may list no audio outputs, so an empty list is no failure here: a single entry for
  // the system's own choice is shown. The flag drives the items and the selected id together, so
  // that this entry appears as the chosen one.
  const hasSpeakers = speakers.length > 0;
  return (
    <DeviceSelect
      title={formatMessage(texts.sound)}
      items={hasSpeakers ? speakers : [{ deviceId: '', label: formatMessage(texts.asInTheSystem) }]}
      selectedId={(hasSpeakers && getSelections().audioOutput.currentDeviceId) || ''}
      withoutLine={withoutLine}
      onChange={(deviceId) => {
        logOutput('Audio output device changed', deviceId);
        store.executableActions.selectAudioOutputDevice.execute(deviceId);
      }}
    />
  );
});
