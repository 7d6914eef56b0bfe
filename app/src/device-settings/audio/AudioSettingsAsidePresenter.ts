/*
 * Decides which microphone controls the audio settings show. The conditions are returned as
 * functions that read the store when called, so an observer calling them while rendering follows
 * the devices.
 */
import { StaticPropsViewBuilder } from '@pelora/framework';

import type { MediaDevices } from '../../media-devices';

export function hasUsableMicrophone({ state: { systemDevices } }: MediaDevices): boolean {
  return systemDevices.getAudioInputSettings().isAvailable && systemDevices.getDevices().audioInput.length > 0;
}

export class AudioSettingsAsidePresenter extends StaticPropsViewBuilder<MediaDevices> {
  createPropsView() {
    const { getUserMediaSettings, getDevices } = this.store.state.systemDevices;
    return {
      hasVisibleEchoCancellation: () => hasUsableMicrophone(this.store),
      // Unlike the echo condition this does not ask for isAvailable, so noise suppression can be
      // visible while echo cancellation is hidden.
      hasVisibleNoiseSuppression: () => !getUserMediaSettings().isFakeMic && getDevices().audioInput.length > 0,
    };
  }
}
