import { createAudioPlayer, type AudioPlayer } from '@pelora/audio-utils';
import {
  OperationRelevance,
  reactOnTrue,
  SelectionReaction,
  watchReaction,
  type SelectionResult,
} from '@pelora/framework';
import { noop } from '@pelora/utils';

import type { ConnectionContext } from '../context';
import { defineReaction, reportFailure } from './defineReaction';

/** A call that stops ringing sooner gets no notice of the desktop. */
const NOTICE_DELAY_MS = 1000;

export class IncomingCallNotificationReaction extends SelectionReaction<ConnectionContext, true, unknown> {
  private readonly port = this.dependencies.coreApi.mediaPlatform?.incomingNotification;

  constructor(context: ConnectionContext) {
    super(context, { delayMs: NOTICE_DELAY_MS });
  }

  protected getSelection() {
    return (this.port && this.instance.incomingIsAvailable) || undefined;
  }

  protected apply() {
    return this.port?.sendIncomingCallNotification(this.port.getCallerName());
  }

  protected override onRelease(): void {
    this.port?.withdrawIncomingCallNotification();
  }

  protected override onFinally(result: SelectionResult<true, unknown>): void {
    const { context, outcome } = result;
    // A notice that has gone with its call has nothing to show.
    if (!context.hasActive() || (outcome !== 'success' && !context.hasCurrent())) return;
    if (result.outcome !== 'success') this.port?.onError?.(result.error);
    try {
      this.port?.showWindow({ isByUser: result.outcome === 'success' });
    } catch (error) {
      this.port?.onError?.(error);
    }
  }
}

/** A click on the notice calls back. A declined call counts as missed too. */
export const MissedCallNotificationReaction = defineReaction(
  (coreApi) => coreApi.mediaPlatform?.missedNotification,
  (port, { model, own, isAlive }) => {
    const notify = async () => {
      const { userName, numberToCall } = port.getCallerData();
      if (!numberToCall) return;
      await Promise.resolve();
      if (!isAlive()) return;
      await port.sendMissedCallNotification(userName);
      if (isAlive()) await port.callToServerByNumber(numberToCall);
    };
    own(
      reactOnTrue(
        () => model.incomingIsFailed || model.incomingIsDeclined,
        () => void reportFailure(notify(), port, isAlive),
      ),
    );
  },
);

/** Rings on the chosen output device, and moves along when another one is chosen. */
export const RingtoneReaction = defineReaction(
  (coreApi) => coreApi.mediaPlatform?.ringtone,
  (port, { own, isAlive }) => {
    const devices = new OperationRelevance();
    let player: AudioPlayer | undefined;
    let isRinging = false;
    const report = (work: Promise<void> | undefined) => work && reportFailure(work, port, isAlive);

    const moveTo = async (sinkId: string | undefined) => {
      const operationId = devices.startOperation();
      const previous = player;
      player = undefined;
      await report(previous?.stop());
      if (!isAlive() || !devices.hasCurrent(operationId)) return;
      player = createAudioPlayer({ sinkId, url: port.url, loop: true });
      if (isRinging) await report(player.play());
    };
    const ring = (shouldRing: boolean) => {
      isRinging = shouldRing;
      void report(shouldRing ? player?.play() : player?.stop());
    };

    own(
      watchReaction(
        () => port.getAudioOutputDeviceId(),
        (sinkId) => void moveTo(sinkId),
        { fireImmediately: true },
      ),
    );
    own(watchReaction(() => port.hasPlayRingtoneOnIncomingCall() && port.hasActiveIncomingDialog(), ring));
    own(() => void player?.stop().catch(noop));
  },
);

export const RestoreWindowOnIncomingReaction = defineReaction(
  (coreApi) => coreApi.mediaPlatform?.restoreWindow,
  (port, { model, own }) =>
    own(
      reactOnTrue(
        () => model.incomingIsAvailable,
        () => port.hasAutoAnswerAndNotVisible() && port.showWindow(),
      ),
    ),
);
