/*
 * Renders two sliders, one for the microphone's gain and one for the application's own sound. Both
 * work in two steps: `onChange` passes the new volume to a set command, and `onChangeComplete`
 * calls a separate save command without a value, so the save relies on the volume set before it.
 * The microphone goes through the device store's executable actions, the application's sound
 * through the settings commands wrapped in `handle`.
 */
import { Icon, SliderField, useFormatMessage } from '@pelora/clients-ui';
import { createDebugLogger, createUserLogger } from '@pelora/features';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { MuteAppMediaAction } from '../../in-call';
import { createToggleHandler } from '../../shared';
import type { WithAppVolume, WithDevices } from '../contracts';
import { hasUsableMicrophone } from './AudioSettingsAsidePresenter';

const log = createUserLogger('VolumeAudioOutput');
const handle = createToggleHandler(createDebugLogger('VolumeAudioOutput'));

/** The microphone's gain. At 0 it is muted. */
export const VolumeAudioInput = observer(function VolumeAudioInput({ store }: WithDevices) {
  const formatMessage = useFormatMessage();
  // The hook has to stay above this return: React needs the same hooks on each render, and a
  // usable microphone may come or go.
  if (!hasUsableMicrophone(store)) return null;
  const { audioVolume, maxAudioVolume } = store.state.systemDevices.getUserMediaSettings();
  const { setAudioInputVolume, saveAudioInputVolume } = store.executableActions;
  return (
    <SliderField
      title={formatMessage(texts.microphoneVolume)}
      min={0}
      max={maxAudioVolume}
      value={audioVolume}
      iconLeft={<Icon icon="mic_off" color="dark-gray" />}
      iconRight={<Icon icon="mic" color="dark-gray" />}
      onChange={(volume) => setAudioInputVolume.execute(volume)}
      onChangeComplete={() => saveAudioInputVolume.execute()}
    />
  );
});

/**
 * The range is fixed at 0 to 100, while the microphone's upper end comes from its settings.
 */
export const VolumeAudioOutput = observer(function VolumeAudioOutput({
  appSettingsState,
  appSettingsCommands,
}: WithAppVolume) {
  const formatMessage = useFormatMessage();
  return (
    <SliderField
      title={formatMessage(texts.soundVolume)}
      min={0}
      max={100}
      value={appSettingsState.volumeAudio}
      disabled={appSettingsState.isDisabledAudio}
      iconLeft={<Icon icon="volume_down" color="dark-gray" />}
      iconRight={<MuteAppMediaAction appSettingsState={appSettingsState} appSettingsCommands={appSettingsCommands} />}
      onChange={handle((volume: number) => {
        log('Audio output volume changed', volume);
        // Returned so that `handle` receives whatever the command gives back.
        return appSettingsCommands.setVolumeAudio(volume);
      })}
      onChangeComplete={handle(() => appSettingsCommands.saveVolumeAudio())}
    />
  );
});
