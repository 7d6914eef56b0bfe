import type { CallEvents } from '../bus/callEvents';
import { EventSet, type EventSource } from '../bus/eventSet';
import { EventsFacade } from '../bus/eventsFacade';
import { PRESENTATION_EVENT_NAMES, type PresentationEvents } from '../bus/presentationEvents';
import type { Resolution } from '../connection/connectionParameters';
import type { AttachOptions, OnAddedTransceiver } from '../media/attachTrack';
import { setContentHint } from '../media/prepareMediaStream';
import { resolveSendEncodings } from '../media/sendEncodings';
import { setEncodingsToSender } from '../media/senderParameters';
import { findSenderOfTrack } from '../media/senders';
import { PresentationLifecycle, type SessionPort } from './presentationLifecycle';
import { PresentationStateMachine } from './presentationStateMachine';
import { StartStopRunner } from './startStopRunner';
import { StopNotice } from './stopNotice';

export type UpdatePresentationOptions = {
  /** "detail" by default, which keeps text readable; "none" leaves the track as it is. */
  contentHint?: string;
  sendEncodings?: RTCRtpEncodingParameters[];
  maxResolution?: Resolution;
  onAddedTransceiver?: OnAddedTransceiver;
};

export type StartPresentationOptions = UpdatePresentationOptions & { isNeedReinvite?: boolean };

/** The call, as far as a presentation is concerned. */
export type PresentationCall = EventSource<CallEvents> & {
  readonly connection: RTCPeerConnection | undefined;
  getEstablishedRTCSession(): object | undefined;
  renegotiateMcuSession(): Promise<boolean>;
};

/** `startConfirmed`: the server was told of the start, so it has to be told of the end. */
type StartRecord = { startConfirmed: boolean };

/** Sends a second picture in the call. What is agreed with the server about it, the callers bring along as steps. */
export class PresentationManager extends EventsFacade<PresentationEvents> {
  readonly stateMachine: PresentationStateMachine;
  private readonly sessionPort: SessionPort;
  private readonly maxBitrate: number | undefined;
  private readonly concurrency = new StartStopRunner();
  private readonly lifecycle: PresentationLifecycle;
  private readonly stopNotice = new StopNotice();
  private presentation: StartRecord | undefined;

  constructor({ callManager, maxBitrate }: { callManager: PresentationCall; maxBitrate?: number }) {
    super(new EventSet(PRESENTATION_EVENT_NAMES));
    this.maxBitrate = maxBitrate;
    this.sessionPort = {
      getConnection: () => callManager.connection,
      getEstablishedSession: () => callManager.getEstablishedRTCSession(),
      renegotiate: () => callManager.renegotiateMcuSession(),
    };
    this.stateMachine = new PresentationStateMachine(this.events, callManager);
    this.lifecycle = new PresentationLifecycle(this.sessionPort, this.events);
    callManager.on('failed', () => this.reset());
    callManager.on('ended', () => this.reset());
  }

  get isPendingPresentation(): boolean {
    return this.stateMachine.isPending || this.concurrency.isPending;
  }

  get isPresentationInProcess(): boolean {
    return this.stateMachine.isActiveOrPending || this.concurrency.isPending;
  }

  /** The sender belongs to this presentation or to an earlier one, and is kept for the next. */
  hasSender(sender: RTCRtpSender): boolean {
    return this.lifecycle.hasSender(sender);
  }

  /**
   * `beforeStart` asks the server. A failed start is told as the limit of its repetitions, which carries the failure as
   * `lastResult`.
   */
  async startPresentation(
    beforeStart: (signal: AbortSignal) => Promise<void>,
    videoTrack: MediaStreamTrack,
    { isNeedReinvite = true, ...options }: StartPresentationOptions = {},
    repeatOptions?: { callLimit?: number },
  ): Promise<MediaStreamTrack | undefined> {
    this.checkSession();
    if (this.stateMachine.isActiveOrPending || this.concurrency.isStartPending) {
      throw new Error('Presentation is already started');
    }
    const record: StartRecord = { startConfirmed: false };
    this.presentation = record;
    return this.concurrency.runWithRepeatedCalls(
      async (signal) => {
        // A failed start stops the track, and a stopped one shows nothing, however often it is started.
        if (videoTrack.readyState === 'ended') {
          throw this.stateMachine.lastError ?? new Error('Presentation track has ended');
        }
        const attachOptions = prepare(videoTrack, options);
        await beforeStart(signal);
        record.startConfirmed = true;
        this.stopNotice.forget();
        if (signal.aborted) throw new Error('Presentation start is canceled');
        return this.tellFailure(async () => {
          await this.lifecycle.start(videoTrack, attachOptions, { isNeedReinvite });
          await this.capBitrate();
          return videoTrack;
        });
      },
      () => this.stateMachine.isActive,
      repeatOptions,
    );
  }

  /** Shows another track in the presentation that runs. */
  async updatePresentation(
    beforeUpdate: () => Promise<void>,
    videoTrack: MediaStreamTrack,
    options: UpdatePresentationOptions = {},
  ): Promise<MediaStreamTrack> {
    this.checkSession();
    if (!this.isPresentationInProcess) throw new Error('Presentation has not started yet');
    return this.concurrency.runUpdate(async () => {
      // The start may have failed, or a stop came first, and then there is nothing to update.
      if (!this.stateMachine.isActive) throw new Error('Presentation has not started yet');
      const attachOptions = prepare(videoTrack, options);
      await beforeUpdate();
      return this.tellFailure(async () => {
        await this.lifecycle.replace(videoTrack, attachOptions);
        await this.capBitrate();
        return videoTrack;
      });
    });
  }

  /** `afterStop` tells the server. Gives the track that was shown, if it came to that. */
  async stopPresentation(afterStop: () => Promise<void>): Promise<MediaStreamTrack | undefined> {
    this.cancelSendPresentationWithRepeatedCalls();
    const record = this.presentation;
    const trackAtStop = this.stateMachine.activeVideoTrack;
    return this.concurrency.runStop(async () => {
      // An update under way may have changed it, and a start that failed has forgotten it.
      const track = this.stateMachine.activeVideoTrack ?? trackAtStop;
      if (!record?.startConfirmed || record !== this.presentation) return undefined;
      record.startConfirmed = false;
      const session = this.sessionPort.getEstablishedSession();
      if (!session) {
        if (track) this.events.trigger('ended', track);
        return undefined;
      }
      try {
        this.lifecycle.stop(track);
        if (this.sessionPort.getEstablishedSession() === session) await this.stopNotice.tell(afterStop);
        return track;
      } catch (error) {
        if (record === this.presentation) {
          record.startConfirmed = true;
          this.tell(error);
        }
        throw error;
      }
    });
  }

  /** Tells the server again of a stop that it hasn't confirmed. */
  repeatStop(): Promise<void> {
    return this.stopNotice.repeat();
  }

  cancelSendPresentationWithRepeatedCalls(): void {
    this.concurrency.cancel();
  }

  reset(): void {
    this.presentation = undefined;
    this.stopNotice.forget();
    this.concurrency.reset();
    this.lifecycle.reset();
    this.stateMachine.reset();
  }

  private checkSession(): void {
    if (!this.sessionPort.getEstablishedSession()) throw new Error('No rtcSession established');
  }

  private async capBitrate(): Promise<void> {
    const connection = this.sessionPort.getConnection();
    const track = this.stateMachine.activeVideoTrack;
    const sender = connection && track && findSenderOfTrack(connection, track);
    if (sender && this.maxBitrate !== undefined) await setEncodingsToSender(sender, { maxBitrate: this.maxBitrate });
  }

  private async tellFailure<Result>(run: () => Promise<Result>): Promise<Result> {
    try {
      return await run();
    } catch (error) {
      this.tell(error);
      throw error;
    }
  }

  private tell(error: unknown): void {
    this.events.trigger('failed', error instanceof Error ? error : new Error(String(error)));
  }
}

function prepare(track: MediaStreamTrack, options: UpdatePresentationOptions): AttachOptions {
  const { contentHint = 'detail', sendEncodings, maxResolution, onAddedTransceiver } = options;
  setContentHint(track, contentHint);
  return {
    sendEncodings: resolveSendEncodings({ videoTrack: track, sendEncodings, maxResolution }),
    onAddedTransceiver,
  };
}
