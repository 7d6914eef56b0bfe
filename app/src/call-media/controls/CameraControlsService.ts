/*
 * Carries out the user's camera wishes one at a time, asking the server first when the given
 * connection is in an audio call. A new wish, a mute or a stop goes through cancelPending, which
 * makes the earlier wish outdated and withdraws its question. An answer counts only while its wish
 * is current, so a late yes can't open a camera that has been muted since. After stop, neither
 * mute nor unmute changes the camera until start is called again.
 */
import type { AbortableRequest } from '@pelora/async';
import { reactOnTrue } from '@pelora/framework';

import type { ConnectionState } from '../../connection';
import { isCancellation, runConnectionCommand } from '../../shared';
import { isAmong } from '../store/bindings';
import { CoordinatorService } from '../store/CoordinatorService';

/** Turns the camera off and on. In an audio call the server has to allow it first. */
export class CameraControlsService extends CoordinatorService {
  private readonly wishes = this.createOperationRelevance();
  private isStopped = false;
  /** The question that the server hasn't answered yet. */
  private pending?: { abort(): void };

  start(): void {
    this.isStopped = false;
  }

  stop(): void {
    this.isStopped = true;
    this.cancelPending();
  }

  mute(): void {
    if (this.isStopped) return;
    this.cancelPending();
    this.mediaActions.muteVideoFromUser.execute();
  }

  unmute(connection?: ConnectionState): AbortableRequest<void> {
    this.cancelPending();
    const wishId = this.wishes.getCurrentOperationId();
    const isCurrent = () => this.wishes.hasCurrent(wishId);
    // An abort that comes after a newer wish does nothing, so it can't withdraw the newer
    // question.
    const abort = () => {
      if (isCurrent()) this.cancelPending();
    };
    return { promise: this.turnOn(connection, isCurrent), abort };
  }

  override dispose(): void {
    this.stop();
  }

  private async turnOn(connection: ConnectionState | undefined, isCurrent: () => boolean): Promise<void> {
    if (this.isStopped) return;
    // As turnOn is async, a foreign connection rejects the promise instead of throwing out of
    // unmute.
    if (connection && !isAmong(this.coreApi.connections, connection)) {
      throw new Error('Camera permission connection is outside CallMediaCoordinator bindings');
    }
    if (connection?.state.hasAudioCallType()) await this.turnOnWithPermission(connection, isCurrent);
    else this.mediaActions.unmuteVideoFromClient.execute();
  }

  private async turnOnWithPermission(connection: ConnectionState, isCurrent: () => boolean): Promise<void> {
    const { state, executableActions } = connection;
    this.mediaActions.startRequestStatusPermission.execute();
    const question = runConnectionCommand(executableActions.requestCameraPermission, undefined, 'Camera permission');
    this.pending = question;
    // A question that fails with its call would leave the camera blocked for the next one.
    const stopWatchingCall = reactOnTrue(() => !state.hasConfirmedCall(), question.abort);
    try {
      await question.promise;
      if (!isCurrent()) return;
      this.mediaActions.unblockVideoByServer.execute();
      this.mediaActions.unmuteVideoFromClient.execute();
    } catch (error) {
      // A cancellation isn't a refusal, and the failure of an outdated wish must not block the
      // camera for a newer one.
      if (isCurrent() && !isCancellation(error)) {
        this.mediaActions.blockVideoByServer.execute();
        this.coreApi.cameraPermissionNotifications?.denied(error);
      }
      throw error;
    } finally {
      stopWatchingCall();
      // An outdated wish leaves this alone: pending may already hold the question of a newer one.
      if (isCurrent()) this.dropQuestion();
    }
  }

  private cancelPending(): void {
    // Outdating the wish comes first, so the rejection that the abort causes finds it no longer
    // current.
    this.wishes.cancelOperations();
    this.dropQuestion();
  }

  private dropQuestion(): void {
    const { pending } = this;
    if (!pending) return;
    this.pending = undefined;
    pending.abort();
    this.mediaActions.stopRequestStatusPermission.execute();
  }
}
