/*
 * Requests the second camera's stream, commits it for the screen and presents its track on the
 * presentation connection. Each start puts a new AbortController in operation, whose signal goes
 * with the request, commit and present commands; a newer start, a stop or a reset aborts it, and
 * the failure of an aborted start is ignored. For a running share, subscribePresentation ties it
 * to the call, the room, the stream and the server's word. A stop ends both camera and
 * presentation, whereas a reset closes the camera alone.
 */
import { isNotActualError } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { reactOnTrue, watchReaction } from '@pelora/framework';
import { addEventListenerInactiveMediaStream } from '@pelora/mediastream';
import { isValidObject, noop } from '@pelora/utils';

import type { ConnectionState } from '../../connection';
import { isCancellation, runCallMediaCommand } from '../../shared';
import type { SecondCameraNotice } from '../ports';
import { hasAnyActiveCall } from '../store/bindings';
import { CoordinatorService } from '../store/CoordinatorService';
import { endAll } from '../store/watching';

const log = createDebugLogger('MediaDevices: SecondCameraService');

const AUTO_SHARE_ATTEMPTS = 5;
const CAMERA_PICTURE = { contentHint: 'motion', degradationPreference: 'balanced' } as const;

/** One start. Its signal is aborted by a newer start, a stop or a reset. */
type Share = { connection: ConnectionState; signal: AbortSignal };

/**
 * These errors mean that a start was overtaken or called off, so they bring no notice.
 */
const hasCanceledStartPresentationError = (error: unknown) => isCancellation(error) || isNotActualError(error);

const isNotReadableVideoError = (error: unknown) =>
  isValidObject(error) &&
  error.name === 'NotReadableError' &&
  (error.message === 'Could not start video source' || error.message === 'Device in use');

/** Shares a second camera as the presentation. Without a connection for that it does nothing. */
export class SecondCameraService extends CoordinatorService {
  private readonly owner = {};
  /** There from a start until the share is stopped or reset: for so long the presentation is this service's. */
  private operation?: AbortController;
  private stopPromise?: Promise<void>;

  private get connection(): ConnectionState | undefined {
    return this.isServiceDestroyed ? undefined : this.coreApi.presentationConnection;
  }

  /** The user's own start: the picture shows on the screen before it is presented. */
  async start(): Promise<void> {
    const { connection } = this;
    if (!connection) return;
    this.coreApi.secondCameraNotifications?.clear();
    if (!this.hasChosenCamera()) return;
    const share = this.begin(connection);
    const room = connection.state.getRoom();
    // Checked after the request and again after presenting, since the room can change during
    // either wait.
    const assertSameRoom = (problem: string) => {
      if (connection.state.getRoom() !== room) throw new Error(`${problem}: room has changed`);
    };
    try {
      const videoTrack = await this.requestTrack(share, { isAuto: false });
      assertSameRoom('Could not request media stream');
      await this.commit(share);
      try {
        await this.present(share, videoTrack);
        assertSameRoom('Could not share');
      } catch (error) {
        // The server may be presenting already, as when only the room check fails, so the
        // presentation is ended too. A cancelled start leaves that to whoever cancelled it.
        if (!hasCanceledStartPresentationError(error)) await this.stopPresentation();
        throw error;
      }
    } catch (error) {
      // A wrapped error is judged by its cause: a NotReadableError 'Device in use' inside another
      // Error still gives 'notReadableVideo'.
      const cause = (error instanceof Error && error.cause) || error;
      this.fail(share, error, isNotReadableVideoError(cause) ? 'notReadableVideo' : 'shareNotAvailable');
    }
  }

  /** The picture shows on the screen only once the server has taken it. */
  async startAutoShare(): Promise<void> {
    const { connection } = this;
    if (!connection || !this.media.secondCamera.getSettings().isAvailable || !this.hasChosenCamera()) return;
    this.coreApi.secondCameraNotifications?.clear();
    const share = this.begin(connection);
    try {
      const videoTrack = await this.requestTrack(share, { isAuto: true });
      // Here 5 goes out as callLimit, while the user's own start leaves it undefined.
      await this.present(share, videoTrack, AUTO_SHARE_ATTEMPTS);
      await this.commit(share);
    } catch (error) {
      this.fail(share, error, 'shareNotAvailable');
    }
  }

  async stop(): Promise<void> {
    // Calls during a running stop share its promise. As release clears operation at once, a second
    // caller without stopPromise would return before the first stop has finished.
    if (!this.stopPromise && this.connection && this.operation) {
      log('stop');
      this.stopPromise = Promise.all([this.release(), this.stopPresentation()])
        .then(noop)
        .finally(() => (this.stopPromise = undefined));
    }
    await this.stopPromise;
  }

  stopAutoShare(): void {
    this.stop().catch(log.resolveDebugByMessage('stopAutoShare - error:'));
  }

  /** Closes the camera, and leaves the presentation to whoever has ended it. */
  reset(): void {
    this.release().catch(log.resolveDebugByMessage('failed to reset second camera media stream'));
  }

  /** Watches for all that ends the present share from outside. */
  subscribePresentation(): () => void {
    const { connection, operation } = this;
    if (!connection) return noop;
    log('subscribePresentation');
    const { state, executableActions } = connection;
    // Once another share has begun, or this one has been released, the watchers of this one do
    // nothing.
    const isCurrent = () => this.operation === operation;
    const reset = () => {
      if (isCurrent()) this.reset();
    };
    const stopShare = () => {
      if (!isCurrent()) return;
      log('stopShare');
      // The reset checks again after the wait, so a start made meanwhile keeps its camera.
      void this.stopPresentation().then(reset);
    };
    // Read once, so the subscription has to be made when the share's stream is there; otherwise
    // the stream's end goes unwatched.
    const stream = this.media.secondCamera.getShareStream();
    return endAll(
      reactOnTrue(() => !state.hasShareInProgress(), reset),
      reactOnTrue(() => !hasAnyActiveCall(this.coreApi), reset),
      watchReaction(() => state.getRoom(), stopShare),
      stream ? addEventListenerInactiveMediaStream(stream, stopShare) : noop,
      executableActions.subscribePresentationStoppedByServerCommand.subscribe(() => {
        if (!isCurrent()) return;
        log('stopped by server');
        this.reset();
        this.coreApi.secondCameraNotifications?.publish({ kind: 'stoppedByServer' });
      }),
    );
  }

  override dispose(): void {
    if (!this.operation) return;
    void this.stopPresentation();
    this.reset();
  }

  private hasChosenCamera(): boolean {
    const { deviceId, resolutionId } = this.media.secondCamera.getSettings();
    return deviceId !== undefined && resolutionId !== undefined;
  }

  private begin(connection: ConnectionState): Share {
    // The older start has to be aborted before its controller is replaced, or it would run on
    // beside the new one.
    this.operation?.abort();
    this.operation = new AbortController();
    return { connection, signal: this.operation.signal };
  }

  private async requestTrack({ signal }: Share, { isAuto }: { isAuto: boolean }): Promise<MediaStreamTrack> {
    const { requestSecondCameraStream } = this.mediaActions;
    const stream = await runCallMediaCommand(requestSecondCameraStream, { owner: this.owner, isAuto }, signal);
    const [videoTrack] = stream.getVideoTracks();
    if (!videoTrack) throw new Error('VideoTrack does not exist');
    return videoTrack;
  }

  private commit({ signal }: Share): Promise<void> {
    return runCallMediaCommand(this.mediaActions.commitSecondCameraStream, this.owner, signal);
  }

  private async present(
    { connection, signal }: Share,
    videoTrack: MediaStreamTrack,
    callLimit?: number,
  ): Promise<void> {
    const { startPresentation } = connection.executableActions;
    await runCallMediaCommand(startPresentation, { ...CAMERA_PICTURE, videoTrack, callLimit }, signal);
  }

  private async stopPresentation(): Promise<void> {
    // Reads the port and not the connection getter, so that dispose can still reach the server if
    // the service already counts as destroyed. A failed command is only logged, which lets
    // stopShare go on to its reset.
    const action = this.coreApi.presentationConnection?.executableActions.stopPresentation;
    if (action) await runCallMediaCommand(action, undefined).catch(log.resolveDebugByMessage('stopPresentation error'));
  }

  private release(): Promise<void> {
    // Aborting first keeps a start that is still waiting from going on with a camera that is being
    // released.
    this.operation?.abort();
    this.operation = undefined;
    return runCallMediaCommand(this.mediaActions.releaseSecondCameraStream, this.owner);
  }

  private fail({ signal }: Share, error: unknown, kind: SecondCameraNotice): void {
    // An aborted start must not reset: that could release the camera of a newer share.
    if (signal.aborted) return;
    log('start fail: error', error);
    this.reset();
    if (!hasCanceledStartPresentationError(error)) this.coreApi.secondCameraNotifications?.publish({ kind });
  }
}
