/*
 * Ties a chosen video file to the share session. Choosing a file builds a player and a capture of
 * the player's element; once the player reports that it can play through, the capture becomes the
 * session's source, and later changes of playing or volume are copied into the videoSource store.
 * The player's element then moves between the places that show it, and without such a place it
 * stays in the page only while its video is shared.
 */
import { StoreService } from '@pelora/framework';
import { runInAction } from 'mobx';

import { createShareLogger, type ShareContext } from '../context';
import { VideoElementCapture } from './VideoElementCapture';
import { VideoPlayer } from './VideoPlayer';

const log = createShareLogger('VideoSourceService');

/** Owns the player and the capture of the chosen file. */
export class VideoSourceService extends StoreService<ShareContext> {
  private player: VideoPlayer | undefined;
  private requester: VideoElementCapture | undefined;

  select(file: File): void {
    const player = new VideoPlayer(file, {
      onReady: () => this.handleReady(),
      onError: () => this.handleError(file),
      onPlaybackChange: () => this.syncPlayback(),
      onVolumeChange: () => this.handleVolumeChange(),
    });
    // The new player reports nothing before load(), which therefore comes last, when the old file
    // is gone and player and requester are in place.
    this.clear();
    this.dependencies.coreApi.hideFileNotSupportedNotification();
    this.player = player;
    this.instance.videoSource.setSource(player.sourceUrl);
    this.requester = new VideoElementCapture(player.element);
    player.load();
  }

  refuse({ name }: File): void {
    const { coreApi } = this.dependencies;
    coreApi.hideFileNotSupportedNotification();
    coreApi.showFileNotSupportedNotification(name);
  }

  /** Without an element, a file that is being shared plays on out of sight. */
  attachPlayer(element: HTMLElement | undefined): void {
    const { player } = this;
    if (!player) return;
    const { videoSource, shareSession } = this.instance;
    if (element) {
      player.attach(element, videoSource.hasPlaying());
    } else if (shareSession.hasSharingVideo()) {
      player.attachBackground(videoSource.hasPlaying());
    } else {
      // Copied before the removal, because the pause that leaving the page causes is not reported.
      // So the store still knows whether to play at the next attachPlayer().
      this.syncPlayback();
      player.attach(undefined);
    }
  }

  syncPlayback(): void {
    if (this.player) this.instance.videoSource.data.setPlayback(this.player.getPlayback());
  }

  applyShareVolume(): void {
    if (!this.requester) return;
    const { shareSession, videoSource } = this.instance;
    // The session may be sharing another source, such as a screen, whose sound must not follow
    // this element's volume.
    if (shareSession.requesterMediaStream === this.requester && shareSession.isSessionActive)
      this.dependencies.coreApi.setVolumeShareAudioTrack(videoSource.getEffectiveVolume());
  }

  pausePreview(): void {
    this.player?.pausePreview();
  }

  releaseCapture(): void {
    this.requester?.releaseCapture();
  }

  clear(): void {
    this.dispose();
    this.instance.videoSource.clearSource();
  }

  override dispose(): void {
    // This must come while the requester is still set, since releaseCapture() does nothing without
    // one.
    this.releaseCapture();
    this.requester = undefined;
    this.player?.destroy();
    this.player = undefined;
  }

  private handleReady(): void {
    runInAction(() => {
      this.instance.videoSource.endAction();
      if (this.requester) this.instance.shareSession.setSource(this.requester);
      this.syncPlayback();
    });
  }

  private handleError(file: File): void {
    this.refuse(file);
    const { shareSession } = this.services;
    const request = this.instance.shareSession.hasSharingVideo()
      ? shareSession.stopAndClosePanel()
      : shareSession.stop();
    request.promise.catch(log.resolveDebugByMessage('stop share failed'));
  }

  private handleVolumeChange(): void {
    this.syncPlayback();
    this.applyShareVolume();
  }
}
