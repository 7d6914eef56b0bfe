/*
 * Binds the platform's media buttons to call commands and tells the platform whether microphone
 * and camera are active. MediaSessionReaction decides when to subscribe, unsubscribe and sync; a
 * press comes back through the handler set here, which for a device reads the present settings and
 * fires the opposite command. Failures of the commands are handed to the reporter.
 */
import type { CallSessionAction } from '../ports';
import { CoordinatorService } from '../store/CoordinatorService';
import { Reporter } from '../store/Reporter';

/** The call's buttons that the platform draws itself, in the picture-in-picture window for one. */
export class MediaSessionService extends CoordinatorService {
  private readonly reporter = new Reporter(
    this.coreApi,
    'MediaDevices: MediaSessionService',
    'media session command failed',
  );

  subscribeMicrophone(): void {
    this.setHandler('togglemicrophone', () => this.toggleMicrophone());
  }

  unsubscribeMicrophone(): void {
    this.setHandler('togglemicrophone');
  }

  subscribeCamera(): void {
    this.setHandler('togglecamera', () => this.toggleCamera());
  }

  unsubscribeCamera(): void {
    this.setHandler('togglecamera');
  }

  subscribeHangUp(): void {
    this.setHandler('hangup', () => void this.services.callControlsService.hangUp().catch(this.reporter.report));
  }

  unsubscribeHangUp(): void {
    this.setHandler('hangup');
  }

  syncMicrophone(isMuted: boolean): void {
    this.reporter.log('sync microphone activity', { isMuted });
    // The platform takes the opposite flag: isMuted true becomes setMicrophoneActive(false). A
    // session without that method is skipped.
    this.coreApi.mediaSession?.setMicrophoneActive?.(!isMuted);
  }

  syncCamera(isMuted: boolean): void {
    this.reporter.log('sync camera activity', { isMuted });
    this.coreApi.mediaSession?.setCameraActive?.(!isMuted);
  }

  private toggleMicrophone(): void {
    // A press that arrives while the instance isn't running changes nothing.
    if (!this.instance.isRunning) return;
    const { isFakeMic, isMutedAudio } = this.media.systemDevices.getUserMediaSettings();
    const isMuted = isFakeMic || isMutedAudio;
    this.reporter.log('toggle microphone', { isFakeMic, isMutedAudio });
    // Tells the state from before the press: muted gives inactive, and then the unmute command is
    // fired. The new state follows through the reaction's watcher once the settings change.
    this.syncMicrophone(isMuted);
    this.reporter.fire(this.mediaActions[isMuted ? 'unmuteAudioFromClient' : 'muteAudioFromUser'], undefined);
  }

  /** It asks the server for no permission: a camera that the server has blocked stays blocked. */
  private toggleCamera(): void {
    if (!this.instance.isRunning) return;
    const { isMutedVideo } = this.media.systemDevices.getUserMediaSettings();
    this.reporter.log('toggle camera', { isMutedVideo });
    this.syncCamera(isMutedVideo);
    // With isMutedVideo true this sends isMuted false, which opens the camera.
    this.reporter.fire(this.mediaActions.setLocalMediaMute, { device: 'camera', isMuted: !isMutedVideo });
  }

  private setHandler(action: CallSessionAction, handler?: () => void): void {
    this.reporter.log('set action handler', { action, isEnabled: handler !== undefined });
    // A refused action is only logged, so one unknown button doesn't stop the caller from binding
    // the others.
    try {
      this.coreApi.mediaSession?.setActionHandler(action, handler);
    } catch {
      this.reporter.log('media session action is not supported', { action });
    }
  }
}
