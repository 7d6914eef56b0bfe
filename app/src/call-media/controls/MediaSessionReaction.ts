/*
 * Decides when mediaSessionService has its buttons bound, and keeps their state in step with the
 * media settings. A device's button is bound while its condition holds, told the mute state at
 * once and on each change, and cleared when the condition fails or the reaction ends. The hang-up
 * button stays for the whole connection. Without a media session nothing is bound.
 */
import { watchReaction } from '@pelora/framework';
import { getBrowserInfo, noop } from '@pelora/utils';

import { CoordinatorReaction } from '../store/CoordinatorReaction';
import { endAll, whileTrue } from '../store/watching';

/** Offers the platform a button for each device that is there, and one for hanging up. */
export class MediaSessionReaction extends CoordinatorReaction {
  protected connect(): () => void {
    if (!this.coreApi.mediaSession) {
      this.debug('skip synchronization: missing media session');
      return noop;
    }
    const { mediaSessionService: session } = this.services;
    const { isIOS, isSafari } = getBrowserInfo();
    // On iOS and in Safari the device buttons are left out; hanging up is still offered.
    const isRestrictedPlatform = isIOS || isSafari;
    const stopOfferingDevices = isRestrictedPlatform ? noop : endAll(this.offerMicrophone(), this.offerCamera());
    session.subscribeHangUp();
    return endAll(stopOfferingDevices, () => session.unsubscribeHangUp());
  }

  private offerMicrophone(): () => void {
    const { mediaSessionService: session } = this.services;
    const { getUserMediaSettings, getAudioInputSettings, getDevices } = this.media.systemDevices;
    return whileTrue(
      () =>
        !getUserMediaSettings().isFakeMic && getAudioInputSettings().isAvailable && getDevices().audioInput.length > 0,
      () => {
        session.subscribeMicrophone();
        const stopSyncing = watchReaction(
          () => getUserMediaSettings().isFakeMic || getUserMediaSettings().isMutedAudio,
          (isMuted) => session.syncMicrophone(isMuted),
          { fireImmediately: true },
        );
        return endAll(stopSyncing, () => session.unsubscribeMicrophone());
      },
    );
  }

  private offerCamera(): () => void {
    const { mediaSessionService: session } = this.services;
    const { getUserMediaSettings, getVideoSource, getVideoDeviceSettings, getDevices } = this.media.systemDevices;
    // The devices matter only when the source is 'cam': any other source offers the button even
    // with no camera in the list.
    return whileTrue(
      () => getVideoSource() !== 'cam' || (getDevices().video.length > 0 && getVideoDeviceSettings().isAvailable),
      () => {
        session.subscribeCamera();
        const stopSyncing = watchReaction(
          () => getUserMediaSettings().isMutedVideo,
          (isMuted) => session.syncCamera(isMuted),
          { fireImmediately: true },
        );
        return endAll(stopSyncing, () => session.unsubscribeCamera());
      },
    );
  }
}
