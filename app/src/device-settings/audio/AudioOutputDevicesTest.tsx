/*
 * Plays a test sound and shows whether it is playing or has failed. The playback and its status
 * live in the store; the presenter adds only the volume to use. The component hands the app's
 * volume to the presenter in an effect, and its button starts or stops the sound according to the
 * status.
 */
import { Button, Text, useFormatMessage } from '@pelora/clients-ui';
import { createUserLogger } from '@pelora/features';
import { StaticPropsViewBuilder, usePropsView } from '@pelora/framework';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';

import type { MediaDevices } from '../../media-devices';
import type { WithDevices } from '../contracts';
import { toPlaybackVolume } from './toPlaybackVolume';

const log = createUserLogger('AudioOutputDevicesTest');

class AudioOutputTestPresenter extends StaticPropsViewBuilder<MediaDevices> {
  /**
   * Not observable, because nothing is drawn from it. The 1 serves until the component's effect
   * has passed on the real volume.
   */
  #volume = 1;

  /**
   * Returns the clean-up, which stops a test that is still playing, so that the sound does not
   * outlast the screen.
   */
  override init() {
    return () => this.store.executableActions.stopAudioOutputTest.execute();
  }

  createPropsView() {
    const { state, executableActions: actions } = this.store;
    const getStatus = () => state.systemDevices.getAudioOutputTest().status;
    return {
      getStatus,
      // The converted volume goes to the store at once, for a test already playing, and is also
      // remembered for the next start.
      setVolume: (percent: number) => {
        this.#volume = toPlaybackVolume(percent);
        actions.setAudioOutputTestVolume.execute(this.#volume);
      },
      onToggle: (soundUrl: string) => {
        // The status is read at the moment of the click and not when the view was built, so one
        // handler serves for both starting and stopping.
        const isPlaying = getStatus() === 'playing';
        log(`${isPlaying ? 'Deactivated' : 'Activated'} audio output device test`);
        if (isPlaying) actions.stopAudioOutputTest.execute();
        else actions.startAudioOutputTest.execute({ soundUrl, volume: this.#volume });
      },
    };
  }
}

export const AudioOutputDevicesTest = observer(function AudioOutputDevicesTest({
  store,
  soundUrl,
  volumeAudio,
}: WithDevices & { soundUrl: string; volumeAudio: number }) {
  const formatMessage = useFormatMessage();
  const { getStatus, setVolume, onToggle } = usePropsView(AudioOutputTestPresenter, { store });
  // Runs on mounting and whenever the app's volume changes, so moving the volume slider is heard
  // during a test.
  useEffect(() => setVolume(volumeAudio), [setVolume, volumeAudio]);
  const isPlaying = getStatus() === 'playing';
  return (
    <div className="device-settings__centered">
      <Button raised active={isPlaying} icon={isPlaying ? 'stop' : 'play_arrow'} onClick={() => onToggle(soundUrl)}>
        {formatMessage(texts.audioTest)}
      </Button>
      {getStatus() === 'failed' && (
        <div role="alert">
          <Text type="small" color="error">
            {formatMessage(texts.audioOutputTestFailed)}
          </Text>
        </div>
      )}
    </div>
  );
});
