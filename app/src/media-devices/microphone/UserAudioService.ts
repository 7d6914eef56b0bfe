/*
 * Carries the microphone's track into the audio processor under one fixed id. A new feed runs as a
 * staged operation: the old track leaves the mix, the track is prepared with or without noise
 * suppression, and the result is added. Mute and volume go straight to the processor, outside
 * these stages.
 */
import { isCancelError } from '@pelora/async';
import type { AudioProcessor } from '@pelora/audio-utils';
import { StagedOperationService, type OperationContext } from '@pelora/framework';
import type { NoiseSuppressorEffect } from '@pelora/noise-suppression';

import type { MediaContext } from '../store/context';
import { createMediaLogger } from '../store/logger';
import { MAX_AUDIO_VOLUME } from '../user-media/MuteModel';

const USER_AUDIO_TRACK_ID = 'user';

const log = createMediaLogger('UserAudioService');

type Feed = { audioTrack: MediaStreamTrack | undefined; isNoiseSuppressionEnabled: boolean };

/** Feeds the microphone into the mix that calls send, through the noise suppressor where that is wanted. */
export class UserAudioService extends StagedOperationService<
  MediaContext,
  Feed,
  MediaStreamTrack | undefined,
  MediaStreamTrack
> {
  /** Loaded when somebody first switches it on. */
  private noiseSuppressionEffect: NoiseSuppressorEffect | undefined;

  constructor(
    context: MediaContext,
    private readonly audioProcessor: AudioProcessor,
  ) {
    super(context);
  }

  syncTrack(feed: Feed): void {
    void this.runOperation(feed);
  }

  syncMuteState(isMuted: boolean): void {
    if (isMuted) this.audioProcessor.muteTrack(USER_AUDIO_TRACK_ID);
    else this.audioProcessor.unmuteTrack(USER_AUDIO_TRACK_ID);
  }

  syncVolume(): void {
    // The store's volume is scaled to per cent of its maximum, so half of MAX_AUDIO_VOLUME becomes
    // 50.
    this.audioProcessor.setVolume(USER_AUDIO_TRACK_ID, (this.instance.userMedia.volumeAudio / MAX_AUDIO_VOLUME) * 100);
  }

  protected override onStart(): void {
    this.audioProcessor.removeTrack(USER_AUDIO_TRACK_ID);
  }

  protected async prepare({ audioTrack, isNoiseSuppressionEnabled }: Feed, context: OperationContext) {
    // One effect instance serves one track after another, so it is stopped first, also when the
    // new feed does without it.
    await this.noiseSuppressionEffect?.stopEffect();
    context.checkCancellation();
    if (!audioTrack || !isNoiseSuppressionEnabled) return audioTrack;
    try {
      const { NoiseSuppressorRnnoise } = await import('@pelora/noise-suppression');
      // The import may take a while, and a cancelled operation must not start the effect on a
      // track that is no longer wanted.
      context.checkCancellation();
      this.noiseSuppressionEffect ??= new NoiseSuppressorRnnoise();
      return await this.noiseSuppressionEffect.startEffect(audioTrack);
    } catch (error) {
      // A cancellation has to reach the base class as such. Taken for a failed effect, it would
      // hand on the unprocessed track of an outdated feed.
      if (isCancelError(error)) throw error;
      // To be heard with noise is better than not to be heard.
      log('failed to start noise suppression', error);
      return audioTrack;
    }
  }

  protected beforeApply(track: MediaStreamTrack | undefined) {
    return track;
  }

  protected apply(track: MediaStreamTrack): void {
    this.audioProcessor.addTrack(USER_AUDIO_TRACK_ID, track);
    // The reaction to the volume fires on changes of the volume alone, so a newly added track is
    // given the current one here.
    this.syncVolume();
  }

  protected override onError({ error }: { error: unknown }): void {
    log('failed to synchronize user audio track', error);
  }

  protected override onDispose(): void {
    this.audioProcessor.removeTrack(USER_AUDIO_TRACK_ID);
    // Disposal does not wait for the effect to stop, so a failure has to be caught here or it
    // would be an unhandled rejection.
    this.noiseSuppressionEffect?.stopEffect().catch((error: unknown) => log('failed to stop noise suppression', error));
  }
}
