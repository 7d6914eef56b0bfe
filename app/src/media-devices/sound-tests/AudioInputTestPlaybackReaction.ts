/*
 * Carries out what the microphone test's model asks for and reports back to it. Changes of the
 * playing state, volume and position go to the speaker service, and progress and results return
 * through callbacks. The active request ties both directions together: commands need one, and
 * callbacks of an earlier request are ignored.
 */
import { StoreReaction, watchReaction } from '@pelora/framework';

import type { MediaContext } from '../store/context';
import type { TestPlayback } from './AudioInputTestService';

/** Plays the microphone's recording through the speaker test's service, so that only one of the two is ever heard. */
export class AudioInputTestPlaybackReaction extends StoreReaction<MediaContext> {
  private active: TestPlayback | undefined;

  protected run(): () => void {
    const model = this.instance.systemDevices.audioInputTest;
    const speaker = this.services.audioOutputTestService;

    // A change of the recording stops the speaker without naming an owner, unlike stopPlayback,
    // which names the owner of its own request.
    this.addDisposer(
      watchReaction(
        () => model.recordingVersion,
        () => void speaker.stop(),
      ),
    );
    this.addDisposer(
      watchReaction(
        () => (model.isPlaying ? model.playbackVersion : undefined),
        () => {
          // The watched value includes the version, so a second play during a playback restarts
          // it. The old one has to be stopped before the new one becomes active.
          this.stopPlayback();
          if (model.isPlaying) this.startPlayback();
        },
      ),
    );
    this.addDisposer(
      watchReaction(
        () => model.playbackVolume,
        (volume) => {
          if (this.active) speaker.setVolume(volume, this.active.owner);
        },
      ),
    );
    this.addDisposer(
      watchReaction(
        () => model.seekVersion,
        () => {
          // Setting a position can throw. The model then learns of a failed playback, and the
          // exception does not escape into the reaction.
          try {
            if (this.active) speaker.seek(model.getState().elapsedMs, this.active.owner);
          } catch {
            model.failPlayback();
          }
        },
      ),
    );
    return () => this.stopPlayback();
  }

  private startPlayback(): void {
    const model = this.instance.systemDevices.audioInputTest;
    const { audioInputTestService, audioOutputTestService } = this.services;
    const playback = audioInputTestService.getPlayback();
    if (!playback) return;
    // The copy gives each start an identity of its own, so two starts of the same recording can be
    // told apart. The second comparison below also ignores callbacks once the service has another
    // recording.
    const request = { ...playback };
    const isActive = () => this.active === request && audioInputTestService.getPlayback() === playback;
    // Set before the start, so that callbacks are accepted from the first moment.
    this.active = request;
    void audioOutputTestService.start({
      soundUrl: request.url,
      owner: request.owner,
      volume: model.playbackVolume,
      positionMs: model.getState().elapsedMs,
      onTimeUpdate(seconds) {
        if (isActive()) model.updatePlayback(seconds);
      },
      onSettled(result) {
        if (isActive()) model.settlePlayback(result);
      },
    });
  }

  private stopPlayback(): void {
    const { active } = this;
    // Cleared before the stop, so that the result caused by stopping is not taken for the end of a
    // playback that still counts.
    this.active = undefined;
    if (active) void this.services.audioOutputTestService.stop(active.owner);
  }
}
