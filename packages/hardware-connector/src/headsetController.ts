/*
 * Drives one headset over HID: writes the call, mute and ring state to its lights and turns its
 * input reports into events for the subscriber. Connecting, reports and state changes run through
 * one queue, so that they don't interleave. `disconnect` goes around the queue and changes the
 * status, which queued or half-done work checks before it goes on. Both directions share `state`:
 * the methods set it for the client, `act` sets it for the buttons.
 */
import { isNotActualError, stackPromises, type CancelableRequest } from '@pelora/async';
import { TimeoutRequester } from '@pelora/timeout-requester';
import { resolveAwaitedPromiseWithTimeout } from '@pelora/utils';

import { ConfirmSignal } from './confirmSignal';
import { HeadsetEvent, HeadsetEventsOrchestrator, type HeadsetSubscriptions } from './headsetEvents';
import type { HidDevice, HidInputReport } from './hid';
import { getTypeHidSignal, HeadsetSignal } from './hidSignal';
import { hardwareLogger } from './logger';
import type { SignalsConfiguration } from './signalsConfiguration';
import { DEFAULT_BUFFER_CONFIGURATION, type BufferConfiguration } from './supportedDevices';
import type { GetValueFromHidSignal, HeadsetDeviceState } from './valueFunctions';

const SEND_TIMEOUT = 2000;
/**
 * After a heard press, call signals are ignored for this long. Mute signals still pass.
 */
const SIGNAL_LOCK_TIME = 300;
const IDLE_STATE: HeadsetDeviceState = { isCallActive: false, isRingActive: false, isMuted: false };

export type HeadsetControllerOptions = {
  device: HidDevice;
  signalsConfiguration: SignalsConfiguration;
  bufferConfiguration?: BufferConfiguration;
  getValueFromHidSignal?: GetValueFromHidSignal;
};

export type HeadsetConnectOptions = {
  subscriptions: HeadsetSubscriptions;
  deviceState: HeadsetDeviceState;
  /** The mute button of the device has no effect. */
  isLockedToggleMute: boolean;
};

/** Keeps the lights of one headset in step with the calls, and tells what its buttons mean. */
export class HeadsetController {
  private readonly device: HidDevice;
  private readonly signals: SignalsConfiguration;
  private readonly configuration: BufferConfiguration;
  private readonly getValueFromHidSignal: GetValueFromHidSignal;
  private readonly eventsOrchestrator = new HeadsetEventsOrchestrator();
  private readonly operations = stackPromises<void>();
  private readonly signalLock = new TimeoutRequester();
  /**
   * A copy, because the state is changed in place and `IDLE_STATE` serves all controllers.
   */
  private readonly state = { ...IDLE_STATE };
  private status: 'DISCONNECTED' | 'CONNECTING' | 'CONNECTED' = 'DISCONNECTED';
  private isLockedToggleMute = false;
  /**
   * Kept so that `disconnect` can wait for an opening that is under way.
   */
  private opening: Promise<void> | undefined;
  private sending: CancelableRequest<[], void> | undefined;
  private confirmSignal: ConfirmSignal | undefined;

  constructor(options: HeadsetControllerOptions) {
    this.device = options.device;
    this.signals = options.signalsConfiguration;
    this.configuration = options.bufferConfiguration ?? DEFAULT_BUFFER_CONFIGURATION;
    // Without this function a mute press reads as "not muted", and a ringing call is answered by
    // the ANSWER signal alone.
    this.getValueFromHidSignal = options.getValueFromHidSignal ?? (() => false);
  }

  get isConnected(): boolean {
    return this.status === 'CONNECTED';
  }

  get isConnecting(): boolean {
    return this.status === 'CONNECTING';
  }

  get isDisconnected(): boolean {
    return this.status === 'DISCONNECTED';
  }

  get isCallActive(): boolean {
    return this.state.isCallActive;
  }

  get isRingActive(): boolean {
    return this.state.isRingActive;
  }

  get isMuted(): boolean {
    return this.state.isMuted;
  }

  connect({ subscriptions, deviceState, isLockedToggleMute }: HeadsetConnectOptions): Promise<void> {
    // Set before the operation gets its turn, so that a `disconnect` in between can revoke it.
    this.status = 'CONNECTING';
    return this.run(async () => {
      if (!this.isConnecting) return;
      if (!this.device.opened) {
        this.opening = this.device.open();
        await this.opening;
      }
      // `disconnect` may have come while the device was opening.
      if (!this.isConnecting) return;
      Object.assign(this.state, deviceState);
      this.isLockedToggleMute = isLockedToggleMute;
      await this.sendWithConfirmation(() => this.resynchronizeLights());
      if (!this.isConnecting) return;
      this.eventsOrchestrator.subscribe(subscriptions);
      // Added after the lights are confirmed, so that the reports with which the device answers
      // them aren't taken for presses.
      this.device.addEventListener('inputreport', this.handleReport);
      this.status = 'CONNECTED';
    });
  }

  /** Never waits for the operations before it: they are dropped. The lights go out. */
  async disconnect(): Promise<void> {
    // Handlers and listener go first: nothing that the device reports during the waits below
    // reaches the client.
    this.eventsOrchestrator.unsubscribe();
    this.device.removeEventListener('inputreport', this.handleReport);
    this.operations.stop();
    // Set before the first wait, so that operations woken by the cancellations below see it and
    // send no more.
    this.status = 'DISCONNECTED';
    this.sending?.cancelRequest();
    this.confirmSignal?.cancel();
    this.signalLock.cancelRequest();
    // The opening has to end first. Otherwise the device could open just after the checks below
    // had found it closed.
    await this.opening?.catch(() => {}); // known to whoever connects
    // 0 has no light's bit set. It goes through `send` directly, because `sendState` sends nothing
    // once the status is DISCONNECTED.
    if (this.device.opened) await this.send(0);
    Object.assign(this.state, IDLE_STATE);
    if (this.device.opened) await this.device.close();
  }

  setIsLockedToggleMute(isLocked: boolean): void {
    this.isLockedToggleMute = isLocked;
  }

  /** Fails when the device doesn't confirm the call. Its buttons are dead then, until it is connected anew. */
  startCall(): Promise<void> {
    return this.runConnected(async () => {
      // Read before it is overwritten: a call that was already active is merely sent again, while
      // a new one has to be confirmed.
      const isCallKnown = this.state.isCallActive;
      this.state.isCallActive = true;
      if (isCallKnown) {
        await this.sendCallState();
        return;
      }
      // The confirmation is itself a HOOK_SWITCH report. If the listener stayed, it would be
      // processed as a press, and while a call rings it would end the ringing.
      this.device.removeEventListener('inputreport', this.handleReport);
      await this.sendWithConfirmation(() => this.sendCallState());
      // `disconnect` may have come during the wait, and then the listener must stay off.
      if (this.isConnected) this.device.addEventListener('inputreport', this.handleReport);
    });
  }

  endCall(): Promise<void> {
    return this.runConnected(async () => {
      this.state.isCallActive = false;
      await this.sendCallState();
    });
  }

  mute(): Promise<void> {
    return this.setMuted(true);
  }

  unmute(): Promise<void> {
    return this.setMuted(false);
  }

  startRing(): Promise<void> {
    return this.setRingActive(true);
  }

  stopRing(): Promise<void> {
    return this.setRingActive(false);
  }

  private setMuted(isMuted: boolean): Promise<void> {
    return this.runConnected(async () => {
      this.state.isMuted = isMuted;
      // The state is kept even when nothing is sent, so the next value for the lights carries it.
      if (this.canToggleMute) await this.sendState();
    });
  }

  private setRingActive(isRingActive: boolean): Promise<void> {
    return this.runConnected(async () => {
      this.state.isRingActive = isRingActive;
      if (this.configuration.isAvailableRingState) await this.sendState();
    });
  }

  /**
   * Decides in both directions: whether the client's mute is sent to the device, and whether a
   * press of the mute button counts.
   */
  private get canToggleMute(): boolean {
    const isInTime = this.state.isCallActive || !this.configuration.isDisabledDeviceBeforeCall;
    return !this.isLockedToggleMute && isInTime;
  }

  /**
   * Whether the call bit goes into the output value. Without it, `sendWithConfirmation` doesn't
   * wait for an answer.
   */
  private get hasCallLight(): boolean {
    return this.state.isCallActive || this.configuration.isUseCallStateAsBase;
  }

  /**
   * One operation after another. Whoever asked for it learns of its failure, also when others have followed; but after
   * `disconnect` nobody wants to know.
   */
  private async run(operation: () => Promise<void>): Promise<void> {
    // The failure is kept here and not thrown inside the task, so the queue sees each task succeed
    // and goes on. The wrapping object marks a failure even if the thrown value is undefined.
    let failure: { error: unknown } | undefined;
    // Never begins within this call: the client answers a press at once, and so asks from inside an operation.
    const task = () =>
      Promise.resolve()
        .then(operation)
        .catch((error: unknown) => void (failure = { error }));
    // A rejection here comes from the queue and not from the operation. When `isNotActualError`
    // accepts it, the caller's promise resolves, although the operation may not have run.
    await this.operations.run(task).catch((error: unknown) => {
      if (!isNotActualError(error)) throw error;
    });
    if (failure && !this.isDisconnected) throw failure.error;
  }

  /**
   * The status is checked when the operation's turn comes, not when it is asked for. One requested
   * during connecting therefore runs after a successful connection; without a connection it does
   * nothing and still resolves.
   */
  private runConnected(operation: () => Promise<void>): Promise<void> {
    return this.run(async () => {
      if (this.isConnected) await operation();
    });
  }

  /**
   * A field with an arrow function, because adding and removing the listener needs the very same
   * function, bound to this controller.
   */
  private readonly handleReport = (report: HidInputReport) => {
    this.run(() => this.processReport(report)).catch((error: unknown) => hardwareLogger('report error', error));
  };

  private async processReport(report: HidInputReport): Promise<void> {
    const signal = this.getSignal(report);
    const isMuteSignal = signal === HeadsetSignal.MUTE || signal === HeadsetSignal.HEADSET_MUTE;
    // Mute signals count even during the lock and on devices without call signals.
    const isHeard = isMuteSignal || (this.configuration.isAvailableCallSignals && !this.signalLock.requested);
    if (signal === HeadsetSignal.UNKNOWN || !isHeard) return;
    if (isMuteSignal && !this.canToggleMute) {
      // A press that doesn't count changes no state and emits nothing; it only has the lights set
      // back.
      await this.resynchronizeLights();
      return;
    }
    // One press makes several reports.
    this.signalLock.request(() => this.signalLock.cancelRequest(), SIGNAL_LOCK_TIME);
    // The value is worked out from the state as it was before the press; `act` changes it
    // afterwards.
    this.act(signal, this.getValueFromHidSignal(report, this.state, signal));
  }

  /**
   * While a call rings, a call signal ends the ringing: ANSWER accepts, REJECT declines, and for
   * others, such as HOOK_SWITCH, `value` decides. Otherwise HOOK_OFF ends an active call. The
   * state changes before the event goes out, since handlers run at once and may read it. Answering
   * leaves `isCallActive` alone, so a `startCall` that follows still counts as a new call and
   * waits for its confirmation.
   */
  private act(signal: HeadsetSignal, value: boolean): void {
    if (signal === HeadsetSignal.MUTE || signal === HeadsetSignal.HEADSET_MUTE) {
      this.state.isMuted = value;
      this.eventsOrchestrator.emit(HeadsetEvent.PHONE_MUTE_EVENT_NAME, value);
    } else if (this.state.isRingActive) {
      const isAnswer = signal === HeadsetSignal.ANSWER || (signal !== HeadsetSignal.REJECT && value);
      this.state.isRingActive = false;
      this.eventsOrchestrator.emit(
        isAnswer ? HeadsetEvent.ANSWER_INCOMING_CALL_EVENT_NAME : HeadsetEvent.REJECT_INCOMING_CALL_EVENT_NAME,
      );
    } else if (signal === HeadsetSignal.HOOK_OFF && this.state.isCallActive) {
      this.state.isCallActive = false;
      this.eventsOrchestrator.emit(HeadsetEvent.END_CALL_EVENT_NAME);
    }
  }

  private getSignal(report: HidInputReport): HeadsetSignal {
    return getTypeHidSignal(report, this.signals.inputConfiguration);
  }

  private async sendWithConfirmation(send: () => Promise<void>): Promise<void> {
    if (!this.hasCallLight || !this.configuration.isWaitConfirmSignal) {
      await send();
      return;
    }
    const isConfirmation = (report: HidInputReport) => this.getSignal(report) === HeadsetSignal.HOOK_SWITCH;
    const confirmSignal = new ConfirmSignal(this.device, isConfirmation);
    // Stored so that `disconnect` can cancel the wait.
    this.confirmSignal = confirmSignal;
    try {
      await send();
      await confirmSignal.wait();
    } finally {
      confirmSignal.end();
    }
  }

  /**
   * Sends nothing to a device whose call bit is set anyway, since its value wouldn't change, nor
   * to one without call signals.
   */
  private async sendCallState(): Promise<void> {
    const { isAvailableCallSignals, isUseCallStateAsBase } = this.configuration;
    if (isAvailableCallSignals && !isUseCallStateAsBase) await this.sendState();
  }

  /** The device switches its mute light by itself. The detour over the other state brings it back to ours. */
  private async resynchronizeLights(): Promise<void> {
    await this.sendState(!this.state.isMuted);
    await this.sendState();
  }

  private async sendState(isMuted = this.state.isMuted): Promise<void> {
    // With a call bit of 1 and a mute bit of 2, such a device gets 1 first and then 3. Unmuting
    // takes one report.
    const isSentInTwo = this.configuration.isSendMuteAndCallStatesSequently && this.hasCallLight && isMuted;
    for (const withMute of isSentInTwo ? [false, true] : [isMuted])
      if (!this.isDisconnected) await this.send(this.createOutputValue(withMute));
  }

  /**
   * The bits are distinct powers of two, so adding them combines them, and a light that the device
   * lacks adds 0. With call 1, mute 2 and ring 4, a muted call without ringing gives 3.
   */
  private createOutputValue(isMuted: boolean): number {
    const { mute, call, ring } = this.signals.outputConfiguration;
    const hasRingLight = this.state.isRingActive && this.configuration.isAvailableRingState;
    return (isMuted ? mute : 0) + (this.hasCallLight ? call : 0) + (hasRingLight ? ring : 0);
  }

  /** Never fails: a light that stays wrong is no reason to lose the buttons. */
  private async send(value: number): Promise<void> {
    const { reportId } = this.signals.outputConfiguration;
    const sendReport = () => this.device.sendReport(reportId, Uint8Array.of(value, 0));
    // Kept so that `disconnect` can cancel a report that hangs. A timeout ends up in the log like
    // other failures, and the operation goes on.
    this.sending = resolveAwaitedPromiseWithTimeout(sendReport, SEND_TIMEOUT);
    await this.sending.request().catch((error: unknown) => hardwareLogger('send error', error));
  }
}
