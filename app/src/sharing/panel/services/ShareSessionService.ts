/*
 * Takes a share from the chosen source through capture and presentation to its end, and keeps the
 * session model, the sharing manager and the server in step. A start marks the session, waits for
 * an earlier stop, captures the stream, hands it to the manager and then presents it if that is
 * its destination. An update captures again and swaps the stream under the running share, and
 * every stop goes through one release. Starts and updates take an id and check it after waiting,
 * because a stop, a hidden dialog or a newer update may have overtaken them.
 */
import type { AbortableRequest } from '@pelora/async';
import { createOperationCanceledError, StoreService } from '@pelora/framework';
import { stopStreamTracks } from '@pelora/mediastream';
import { isPermissionDeniedError } from '@pelora/requester-mediastream';
import { noop } from '@pelora/utils';
import { runInAction } from 'mobx';

import type { ShareDestination } from '../../../media-devices';
import { runConnectionCommand } from '../../../shared';
import { getSharedVideoTrack } from '../../capture/getSharedVideoTrack';
import { resolveRequestShareMediaStream } from '../../capture/resolveRequestShareMediaStream';
import { isCanceledStart, resolveRequestStartPresentation } from '../../capture/resolveRequestStartPresentation';
import { createShareLogger, findShareResolution, type ShareContext } from '../context';
import type { ShareStreamRequester } from '../model/shareContentMachine';
import type { ShareContentHint, SizeOfShare } from '../model/values';

type SharingParameters = {
  contentHint: ShareContentHint;
  destination: ShareDestination;
  requesterMediaStream: ShareStreamRequester;
  resolution: SizeOfShare | undefined;
};
type Update = { id: number; room: string | undefined; pendingPresentation?: AbortableRequest<unknown> };
type StopParameters = { shouldClosePanel: boolean; captureAlreadyReset: boolean };

const NAME = 'ShareSessionService';

const log = createShareLogger(NAME);
const logReleaseFailure = log.resolveDebugByMessage('release capture failed');

/** Starts, changes and ends the share of one connection. */
export class ShareSessionService extends StoreService<ShareContext> {
  /**
   * Starts and updates are counted apart, so that a new update makes an older update stale without
   * touching a start; releaseCapture cancels both.
   */
  private readonly operationRelevance = this.createOperationRelevance();
  private readonly updateRelevance = this.createOperationRelevance();
  private readonly capture = resolveRequestShareMediaStream(NAME);
  private readonly presentation = resolveRequestStartPresentation(
    {
      ...this.dependencies.serverApi,
      subscribePresentationStoppedByServerCommand: this.coreApi.subscribePresentationStoppedByServerCommand,
    },
    NAME,
  );
  /** The sharing manager holds a share that this panel has begun. */
  private isCaptureOwned = false;
  private cancelPendingUpdate: (() => void) | undefined;
  /**
   * Set while a release is under way; the next start waits for it, so that it doesn't capture into
   * a manager still being reset.
   */
  private stoppingPromise: Promise<void> | undefined;

  start(): AbortableRequest<void> {
    return { promise: this.startSharing(), abort: () => this.cancelStart() };
  }

  /** Captures the source anew with the present settings. */
  update(): AbortableRequest<void> {
    return { promise: this.updateSharing(), abort: () => this.cancelUpdate() };
  }

  stop(): AbortableRequest<void> {
    return this.stopWithParameters({ shouldClosePanel: false, captureAlreadyReset: false });
  }

  stopAndClosePanel(): AbortableRequest<void> {
    return this.stopWithParameters({ shouldClosePanel: true, captureAlreadyReset: false });
  }

  /** Somebody else has ended the capture: the button in the bar, say. */
  finishAfterCaptureReset(): void {
    // releaseCapture clears the flag before it resets the manager, so a reset of the panel's own
    // making ends here.
    if (!this.isCaptureOwned || this.session.isSessionNotActive) return;
    this.stopWithParameters({ shouldClosePanel: true, captureAlreadyReset: true }).promise.catch(logReleaseFailure);
  }

  open(): void {
    if (this.isServiceDestroyed) return;
    // A running screen or window share opens nothing: only a video has a panel to show.
    if (!this.session.isSharing) this.instance.displayMode.showModal();
    else if (this.session.isVideoSource) this.instance.displayMode.showPanel();
  }

  hide(): void {
    if (this.isServiceDestroyed) return;
    const { displayMode, sourceNavigation, shareSettings } = this.instance;
    displayMode.hide();
    if (this.session.isStarting) this.cancelStart();
    // A running share goes on unseen. On the video tab the session is kept too; only the desktop
    // tab drops the source and the content hint.
    if (this.session.isSharing) return;
    this.services.videoSource.pausePreview();
    if (sourceNavigation.hasVideoSourceTab()) return;
    this.session.reset();
    shareSettings.resetContentHint();
  }

  onStoppedByServerCommand(handler: () => void): () => void {
    return this.presentation.onStoppedByServerCommand(handler);
  }

  override dispose(): void {
    this.session.reset();
    this.releaseCapture().catch(logReleaseFailure);
    this.capture.stop();
    this.presentation.dispose();
    if (this.instance.displayMode.hasActiveContent()) this.coreApi.closeWorkspaceShare();
  }

  private get coreApi() {
    return this.dependencies.coreApi;
  }

  private get session() {
    return this.instance.shareSession;
  }

  private getSharingParameters(): SharingParameters | undefined {
    const { requesterMediaStream } = this.session;
    return (
      requesterMediaStream && {
        requesterMediaStream,
        contentHint: this.instance.getContentHint(),
        destination: this.instance.shareSettings.destination,
        resolution: findShareResolution(this.coreApi),
      }
    );
  }

  private prepareStart(): SharingParameters | undefined {
    if (this.isServiceDestroyed || !this.session.isReady) return undefined;
    // The session leaves the ready state before anything is awaited, so a second call returns
    // without starting again.
    this.session.startSharing();
    return this.getSharingParameters();
  }

  // The browser wants the request for a screen soon after the click, so nothing slow may come before the capture.
  private async startSharing(): Promise<void> {
    const parameters = this.prepareStart();
    if (!parameters) return;
    const id = this.operationRelevance.startOperation();
    const isCurrent = () => this.operationRelevance.hasCurrent(id);
    try {
      if (this.stoppingPromise) await this.stoppingPromise;
      if (!isCurrent()) return;
      await this.coreApi.stopFileSharing();
      if (!isCurrent()) return;
      // A share begun elsewhere wins: this start is undone with its source kept, and open then
      // picks the display.
      if (this.coreApi.hasActiveOrRequestedShare()) {
        this.cancelStart();
        this.open();
        return;
      }
      this.beginSharing(parameters);
      await this.captureAndStartPresentation(parameters, isCurrent);
      if (isCurrent()) runInAction(() => this.completeStart(parameters));
    } catch (error) {
      if (!isCurrent()) return;
      // Read before cancelStart, which clears the flag. A failure before beginSharing goes to
      // handleStartError and is also thrown to the caller; a later one only goes to
      // handleStartError.
      const isForCaller = !this.isCaptureOwned;
      this.cancelStart();
      if (this.instance.sourceNavigation.hasVideoSourceTab()) this.instance.displayMode.showModal();
      this.handleStartError(error);
      if (isForCaller) throw error;
    }
  }

  private beginSharing({ destination, requesterMediaStream: source }: SharingParameters): void {
    const type = source.typeSourcePresentation;
    this.coreApi.hideShareNotifications();
    // From here on releaseCapture has something to undo, so the flag goes up before the manager is
    // given the new share.
    this.isCaptureOwned = true;
    this.coreApi.setDestination(destination);
    this.services.shareAudio.applyCaptureAudioSetting(type);
    this.coreApi.beginShare(type === 'video' ? 'file' : 'screen', source.getAudioVolume);
    this.presentation.cancel();
  }

  private async captureAndStartPresentation(
    { requesterMediaStream: source, resolution, destination, contentHint }: SharingParameters,
    isCurrent: () => boolean,
  ): Promise<void> {
    const { getActiveRoom } = this.coreApi;
    const stream = await this.capture.start({
      requestShareMediaStream: () => source.requestMediaStream({ resolution }),
      cancelRequestShareMediaStream: () => source.cancelRequestMediaStream(),
      getActiveRoom,
    });
    // The start was overtaken during the capture, and the manager doesn't know this stream, so its
    // tracks have to be stopped here.
    if (!isCurrent()) {
      await stopStreamTracks(stream);
      return;
    }
    this.coreApi.completeShare(stream);
    if (destination === 'presentation')
      await this.presentation.start({ videoTrack: getSharedVideoTrack(stream), contentHint, getActiveRoom });
    // Until now nobody has listened. A file that is over stays shared, and can be played again.
    const isOver = source.typeSourcePresentation !== 'video' && !stream.active;
    if (isOver) throw new Error('The source has ended while its share began');
  }

  private completeStart({ requesterMediaStream }: SharingParameters): void {
    const { shareAudio, videoSource } = this.services;
    shareAudio.start(requesterMediaStream);
    // First: closing the dialog cancels a share that is still starting.
    this.session.completeSharingStart();
    videoSource.syncPlayback();
    videoSource.applyShareVolume();
    this.updateDisplayAfterStart();
  }

  private updateDisplayAfterStart(): void {
    const { displayMode } = this.instance;
    if (this.session.isVideoSource) {
      displayMode.showPanel();
      return;
    }
    // Must be read before hide, after which the modal can't be told from a display that was
    // already hidden.
    const wasModal = displayMode.hasModal();
    this.services.videoSource.attachPlayer(undefined);
    displayMode.hide();
    if (wasModal) this.coreApi.closeWorkspaceShare();
  }

  private handleStartError(error: unknown): void {
    // A cancelled start or a refused permission is no fault to report, so it is neither logged nor
    // shown.
    if (isCanceledStart(error) || isPermissionDeniedError(error)) return;
    log('start share failed', error);
    this.coreApi.showShareNotAvailableNotification();
  }

  /** Leaves the source chosen. */
  private cancelStart(): void {
    runInAction(() => {
      // A destroyed service leaves the session alone but still releases the captures.
      if (!this.isServiceDestroyed) {
        const source = this.session.requesterMediaStream;
        this.services.videoSource.pausePreview();
        this.session.reset();
        if (source) this.session.setSource(source);
      }
      this.releaseCapture().catch(logReleaseFailure);
      this.services.videoSource.releaseCapture();
    });
  }

  private async updateSharing(): Promise<void> {
    // Only one update is current at a time; a newer one ends the older, whose cancellation error
    // is swallowed below.
    this.cancelUpdate();
    const parameters = !this.isServiceDestroyed && this.session.isSharing && this.getSharingParameters();
    if (!parameters) return;
    const source = parameters.requesterMediaStream;
    const update: Update = { id: this.updateRelevance.startOperation(), room: this.coreApi.getActiveRoom() };
    source.cancelRequestMediaStream();
    // Reads pendingPresentation when called and not now, so it aborts whichever server request is
    // under way at that moment.
    this.cancelPendingUpdate = () => {
      update.pendingPresentation?.abort();
      source.cancelRequestMediaStream();
    };
    try {
      await this.replaceSharedStream(parameters, update);
    } catch (error) {
      if (!isCanceledStart(error)) throw error;
    } finally {
      // An overtaken update must not clear the cancel function that the newer one has set.
      if (this.updateRelevance.hasCurrent(update.id)) this.cancelPendingUpdate = undefined;
    }
  }

  private async replaceSharedStream(parameters: SharingParameters, update: Update): Promise<void> {
    const { requesterMediaStream, resolution, destination } = parameters;
    const stream = await requesterMediaStream.requestMediaStream({ resolution });
    try {
      this.checkUpdateCancellation(update);
      update.pendingPresentation = this.syncPresentation(parameters, stream);
      await update.pendingPresentation.promise;
      update.pendingPresentation = undefined;
      this.checkUpdateCancellation(update);
      await this.coreApi.replaceShare(stream);
    } catch (error) {
      // Until replaceShare succeeds nobody else owns the new stream, so a failure or cancellation
      // stops its tracks here. Afterwards the stream belongs to the manager, which is why the next
      // check stands outside the try and leaves the tracks running.
      await stopStreamTracks(stream);
      throw error;
    }
    this.checkUpdateCancellation(update);
    this.coreApi.setDestination(destination);
  }

  private syncPresentation(
    { destination, contentHint }: SharingParameters,
    stream: MediaStream,
  ): AbortableRequest<unknown> {
    const { presentation } = this;
    // A share sent as the user's video needs no presentation, so a present one is stopped.
    // Otherwise a presentation is started if no share is active, and updated in place if one is.
    if (destination === 'user-video') return { promise: presentation.stop(), abort: noop };
    const { getActiveRoom, hasActiveShare } = this.coreApi;
    const picture = { videoTrack: getSharedVideoTrack(stream), contentHint };
    if (!hasActiveShare())
      return { promise: presentation.start({ ...picture, getActiveRoom }), abort: presentation.cancel };
    const { executeUpdatePresentation: execute, cancelUpdatePresentation: cancel } = this.dependencies.serverApi;
    return runConnectionCommand({ execute, cancel }, picture);
  }

  private checkUpdateCancellation({ id, room }: Update): void {
    this.updateRelevance.checkCancellation(id);
    // A change of room counts as a cancellation: an update begun in room a fails once the active
    // room is b or none.
    if (!this.session.isSharing || this.coreApi.getActiveRoom() !== room) throw createOperationCanceledError();
  }

  private cancelUpdate(): void {
    this.updateRelevance.cancelOperations();
    // The field is emptied before the call, so a cancel that comes back here finds nothing to call
    // twice.
    const cancel = this.cancelPendingUpdate;
    this.cancelPendingUpdate = undefined;
    cancel?.();
  }

  /** All but the waiting for the capture's end is done when this returns, so there is nothing to abort. */
  private stopWithParameters({ shouldClosePanel, captureAlreadyReset }: StopParameters): AbortableRequest<void> {
    // The part up to the first await runs inside runInAction, so observers see the session, the
    // video and the panel change as one step.
    const stop = async () => {
      if (this.isServiceDestroyed) return;
      this.session.reset();
      this.services.videoSource.clear();
      // Not awaited yet: the panel closes at once, while the release goes on.
      const released = this.releaseCapture(captureAlreadyReset);
      if (shouldClosePanel) this.closePanel();
      await released;
    };
    return { promise: runInAction(stop), abort: noop };
  }

  private closePanel(): void {
    this.instance.displayMode.hide();
    this.coreApi.closeWorkspaceShare();
    this.coreApi.selectSource(undefined);
  }

  private async releaseCapture(captureAlreadyReset = false): Promise<void> {
    // Both kinds of work are made stale before anything else, so a pending start or update finds
    // out at its next check.
    this.cancelUpdate();
    this.operationRelevance.cancelOperations();
    if (this.isCaptureOwned) {
      // Cleared first, so a second release doesn't reset the manager again but just waits for the
      // one under way.
      this.isCaptureOwned = false;
      this.capture.stop();
      // A capture that somebody else has reset isn't reset again; only the presentation is
      // stopped.
      const endings = [this.presentation.stop(), ...(captureAlreadyReset ? [] : [this.coreApi.resetShare()])];
      const stopping: Promise<void> = Promise.all(endings)
        .then(noop)
        .finally(() => {
          // A later release may have put its own promise here, which this one must not erase.
          if (this.stoppingPromise === stopping) this.stoppingPromise = undefined;
        });
      this.stoppingPromise = stopping;
    }
    await this.stoppingPromise;
  }
}
