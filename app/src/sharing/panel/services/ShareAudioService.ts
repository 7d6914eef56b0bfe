/*
 * Runs the capture of the system's sound alongside a share. The setting is kept in two places, the
 * panel's own model and the sharing manager behind the core API, and the toggles write both before
 * they start or stop the sound. Where audio capture is supported, a start that finds the setting
 * off is deferred, so that sound can still be switched on during the same share.
 */
import { isCancelError } from '@pelora/async';
import { StoreService } from '@pelora/framework';

import { createShareLogger, type ShareContext } from '../context';
import type { ShareStreamRequester } from '../model/shareContentMachine';
import type { SourcePresentationType } from '../model/values';

const log = createShareLogger('ShareAudioService');

/** The system's sound that goes with a shared screen or window. */
export class ShareAudioService extends StoreService<ShareContext> {
  /**
   * Writes to the manager only, with what the model decides for this kind of source; the panel's
   * own setting stays as it is.
   */
  applyCaptureAudioSetting(type: SourcePresentationType): void {
    this.dependencies.coreApi.setCaptureAudioEnabled(this.instance.shareSettings.shouldCaptureAudio(type));
  }

  enableCaptureAudio(): void {
    if (this.isServiceDestroyed || this.isEnabled) return;
    this.setEnabled(true);
    // Without a running share the setting is enough: start is called once the share is up.
    if (this.instance.shareSession.isSharing) this.start();
  }

  disableCaptureAudio(): void {
    if (this.isServiceDestroyed || !this.isEnabled) return;
    this.setEnabled(false);
    this.dependencies.coreApi.stopDesktopAudio();
  }

  toggleCaptureAudio(): void {
    if (this.isEnabled) this.disableCaptureAudio();
    else this.enableCaptureAudio();
  }

  /** While the sound is off, its capture waits for the toggle in the call's bar. */
  start(source: ShareStreamRequester | undefined = this.instance.shareSession.requesterMediaStream): void {
    if (this.isServiceDestroyed) return;
    const { coreApi } = this.dependencies;
    coreApi.hideAudioShareNotAvailableNotification();
    const sourceId = source?.sourceId;
    // A source without an id has no system sound to capture; an old notification is hidden all the
    // same.
    if (!sourceId) return;
    const run = () => void coreApi.startDesktopAudio(sourceId).catch((error: unknown) => this.handleStartError(error));
    if (this.isEnabled) run();
    else if (this.instance.environment.hasSupportedAudioCapture()) coreApi.deferDesktopAudio(run);
  }

  private get isEnabled(): boolean {
    return this.instance.shareSettings.isCaptureAudioEnabled;
  }

  private setEnabled(isEnabled: boolean): void {
    this.instance.shareSettings.setCaptureAudioEnabled(isEnabled);
    this.dependencies.coreApi.setCaptureAudioEnabled(isEnabled);
  }

  private handleStartError(error: unknown): void {
    if (this.isServiceDestroyed || isCancelError(error)) return;
    log('audio share failed', error);
    this.dependencies.coreApi.showAudioShareNotAvailableNotification();
  }
}
