import { Button, useLabels } from '@pelora/clients-ui';
import { StaticPropsViewBuilder, usePropsView } from '@pelora/framework';
import { observer } from 'mobx-react-lite';

import type { MediaDevices } from '../../media-devices';
import type { WithDevices } from '../contracts';

class InterpreterMuteHoldPresenter extends StaticPropsViewBuilder<MediaDevices> {
  createPropsView() {
    const { getUserMediaSettings, getAudioInputSettings } = this.store.state.systemDevices;
    const { muteAudioFromUser, unmuteAudioFromClient } = this.store.executableActions;
    const hasDisabled = () => !getAudioInputSettings().isAvailable;
    const isMuted = () => getUserMediaSettings().isMutedAudio || getUserMediaSettings().isFakeMic || hasDisabled();
    return {
      hasDisabled,
      /** Also while the server mutes by itself, which no press changes. */
      hasSilence: () => isMuted() || getUserMediaSettings().isMutedAudioByServer,
      onPress: (release: 'mouseup' | 'keyup') => {
        const wasSilent = isMuted();
        muteAudioFromUser.execute();
        if (wasSilent) return;
        const life = new AbortController();
        const handleRelease = () => {
          life.abort();
          unmuteAudioFromClient.execute();
        };
        // The pointer may have left the button by then, and a window without the focus never hears of a key's release.
        document.addEventListener(release, handleRelease, { capture: true, signal: life.signal });
        window.addEventListener('blur', handleRelease, { signal: life.signal });
      },
    };
  }
}

/** Mutes for as long as it is held: for a cough. */
export const InterpreterMuteHold = observer(function InterpreterMuteHold({ store }: WithDevices) {
  const labels = useLabels();
  const { hasDisabled, hasSilence, onPress } = usePropsView(InterpreterMuteHoldPresenter, { store });
  return (
    <span onKeyDown={({ key, repeat }) => key === ' ' && !repeat && onPress('keyup')}>
      <Button
        unelevated
        isUnfocused
        color={hasSilence() ? 'red' : 'gray'}
        secondaryText={labels.space}
        disabled={hasDisabled()}
        onMouseDown={() => onPress('mouseup')}
      >
        {labels.mute}
      </Button>
    </span>
  );
});
