/*
 * Starts a call on a chosen connection, presents the camera in it where that is the call's
 * purpose, and gives either up again. A start first cancels a running answer, then runs as a chain
 * whose signal reaches the command and the presentation. The presentation has a chain of its own,
 * because calls that are answered use it too. When either fails, a call that was meant for
 * presenting is hung up.
 */
import type { AbortableRequest } from '@pelora/async';

import type { CallResult, ConnectionState } from '../../connection';
import { isCancellation, runCallMediaCommand } from '../../shared';
import type { CallOrder } from '../contracts';
import { isAmong } from '../store/bindings';
import { CoordinatorService } from '../store/CoordinatorService';
import { Reporter } from '../store/Reporter';
import { hangUpAll } from './hangUpAll';
import { LatestRequest, runStep, waitUntil } from './LatestRequest';

const PRESENTATION_ATTEMPTS = 5;

type CallCommand = 'callToServer' | 'connectAndCallToServer';

/** Places calls. The connection fetches the call's stream itself. */
export class CallStartService extends CoordinatorService {
  private readonly reporter = new Reporter(this.coreApi, 'CallMediaCoordinator: CallStartService', 'call start failed');
  private readonly callStart = new LatestRequest((isUnderWay) => this.instance.setCallStartInProgress(isUnderWay));
  private readonly presentationStart = new LatestRequest();

  call(order: CallOrder): AbortableRequest<CallResult> {
    return this.start('callToServer', order);
  }

  connectAndCall(order: CallOrder): AbortableRequest<CallResult> {
    return this.start('connectAndCallToServer', order);
  }

  async hangUpCall(): Promise<void> {
    this.cancelCallStart();
    await hangUpAll(this.coreApi.hangUpConnections, this.reporter.report);
  }

  /** An answer is given up too. */
  cancelCallStart(): void {
    this.cancelCall();
    this.services.incomingCallService.cancel();
  }

  /**
   * With a second stream presentation port a running answer is cancelled as well; without one,
   * just the placed call and the presentation are.
   */
  cancelBeforeHangUp(): void {
    if (this.coreApi.secondStreamPresentation) this.cancelCallStart();
    else this.cancelCall();
  }

  cancelCall(): void {
    this.callStart.cancel();
    // An answered call presents through the same chain while callStart knows nothing of it, so
    // cancelling callStart alone would leave that presentation running.
    this.cancelPresentation();
  }

  cancelPresentation(): void {
    this.presentationStart.cancel();
  }

  /** Presents the camera once the room is known, in a call that is placed or answered for that purpose. */
  async startPresentation(connection: ConnectionState, callSignal: AbortSignal): Promise<void> {
    // Without the port the optional call gives undefined, so an ordinary call ends here and counts
    // as done.
    if (!this.coreApi.secondStreamPresentation?.hasPresentationSecondStreamCall()) return;
    await runStep(
      callSignal,
      () => this.presentationStart.start((signal) => this.present(connection, signal)).promise,
      () => this.cancelPresentation(),
    );
  }

  /** A call whose purpose is to present is of no use without the presentation. */
  async handleCallFailure(connection: ConnectionState, error: unknown, signal: AbortSignal): Promise<void> {
    const port = this.coreApi.secondStreamPresentation;
    // After a cancel there is neither a message nor a hang-up from here; that is left to whoever
    // cancelled.
    if (signal.aborted || isCancellation(error) || !port?.hasPresentationSecondStreamCall()) return;
    this.reporter.attempt(() => port.showShareNotAvailable());
    // A failed hang-up is just reported, so that the callers can rethrow the error that came
    // first.
    await runCallMediaCommand(connection.executableActions.hangUp, undefined).catch(this.reporter.report);
  }

  override dispose(): void {
    this.cancelCall();
  }

  private start(command: CallCommand, order: CallOrder): AbortableRequest<CallResult> {
    // This also cancels a running presentation, since the cancel of the answer does both.
    this.services.incomingCallService.cancel();
    return this.callStart.start((signal) => this.place(command, order, signal));
  }

  private async place(
    command: CallCommand,
    { connection, conference }: CallOrder,
    signal: AbortSignal,
  ): Promise<CallResult> {
    if (!isAmong(this.coreApi.connections, connection)) {
      throw new Error('Call connection is outside CallMediaCoordinator bindings');
    }
    await this.services.lifecycleService.start();
    const action = connection.executableActions[command];
    const call = await runStep(
      signal,
      () => runCallMediaCommand(action, { conference }),
      () => this.reporter.attempt(() => action.cancel()),
    ).catch(async (error: unknown) => {
      await this.handleCallFailure(connection, error, signal);
      throw error;
    });
    // A command can finish in spite of its cancel. The chain then stops here, before it looks at
    // the presentation.
    signal.throwIfAborted();
    if (call) await this.startPresentation(connection, signal);
    return call;
  }

  private async present(connection: ConnectionState, signal: AbortSignal): Promise<void> {
    const action = connection.executableActions.startPresentation;
    await waitUntil(() => Boolean(connection.state.getRoom()), signal);
    try {
      // The track is read after the wait, so it is the one in use when the room becomes known.
      const videoTrack = this.media.systemDevices.getVideoPreview().realTrack;
      if (!videoTrack) throw new Error('VideoTrack does not exist');
      await runStep(
        signal,
        () => runCallMediaCommand(action, { videoTrack, callLimit: PRESENTATION_ATTEMPTS }, signal),
        () => this.reporter.attempt(() => action.cancel()),
      );
    } catch (error) {
      // Handled here because the catch in place covers the call command alone, and the
      // presentation runs after it.
      await this.handleCallFailure(connection, error, signal);
      throw error;
    }
  }
}
