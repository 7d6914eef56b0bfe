import type { AudioProcessor } from '@pelora/audio-utils';
import { StoreReaction, switchReaction, watchReaction } from '@pelora/framework';

import type { MediaContext } from '../store/context';

/** A muted microphone delivers silence, also to a preview. */
export class SyncAudioTrackEnabled extends StoreReaction<MediaContext> {
  protected run(): () => void {
    const { userMedia } = this.instance;
    return watchReaction(
      () => ({ track: userMedia.audioTrack.track, isMuted: userMedia.isSilent }),
      ({ track, isMuted }) => {
        if (track && !userMedia.isFakeMic) track.enabled = !isMuted;
      },
      { compare: 'shallow' },
    );
  }
}

/** Keeps the mix up with the microphone's track, mute and volume. */
export class SyncUserAudioTrack extends StoreReaction<MediaContext> {
  protected run(): () => void {
    const { userMedia, systemDevices } = this.instance;
    const microphone = systemDevices.userDevices.audioInputDevice;
    const service = this.services.userAudioService;

    this.addDisposer(
      watchReaction(
        () => !userMedia.isFakeMic && userMedia.isSilent,
        (isMuted) => service.syncMuteState(isMuted),
        { fireImmediately: true },
      ),
    );
    this.addDisposer(
      watchReaction(
        () => ({
          audioTrack: userMedia.audioTrack.track,
          isNoiseSuppressionEnabled: microphone.isActiveNoiseSuppression && !userMedia.isFakeMic,
        }),
        (feed) => service.syncTrack(feed),
        { compare: 'shallow' },
      ),
    );
    return watchReaction(
      () => userMedia.volumeAudio,
      () => service.syncVolume(),
    );
  }
}

/** Mixing costs several per cent of a core even in silence, so it runs only for a call or a microphone preview. */
export class RunAudioProcessor extends StoreReaction<MediaContext> {
  constructor(
    context: MediaContext,
    private readonly audioProcessor: AudioProcessor,
  ) {
    super(context);
  }

  protected run(): () => void {
    const { userMedia } = this.instance;
    // The previews of a hidden window keep their owners, but have no request in force.
    const hasPreview = () => userMedia.hasAudioInputPreviewOwners() && userMedia.audioInputRequest !== undefined;
    this.addDisposer(
      switchReaction(
        () => this.services.mediaDemandRegistry.hasAudioDemand() || hasPreview(),
        () => this.audioProcessor.resume(),
        () => this.audioProcessor.suspend(),
        { fireImmediately: true },
      ),
    );
    return () => this.audioProcessor.suspend();
  }
}
