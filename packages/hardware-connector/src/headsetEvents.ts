/*
 * Names what a headset's buttons can mean for a call and passes each event to the matching
 * callback of the subscriber. `subscribe` replaces the whole set of handlers and `unsubscribe`
 * empties it, so there is one subscriber at most, and an event without one is merely logged.
 */
import { hardwareLogger } from './logger';

/** What the user does on a headset. */
export const HeadsetEvent = {
  END_CALL_EVENT_NAME: 'end-call',
  PHONE_MUTE_EVENT_NAME: 'phone-mute',
  REJECT_INCOMING_CALL_EVENT_NAME: 'reject-incoming-call',
  ANSWER_INCOMING_CALL_EVENT_NAME: 'answer-incoming-call',
} as const;
export type HeadsetEvent = (typeof HeadsetEvent)[keyof typeof HeadsetEvent];

export type HeadsetSubscriptions = {
  onEndCall(): void;
  onPhoneMute(isMuted: boolean): void;
  onRejectIncomingCall(): void;
  onAnswerIncomingCall(): void;
};

/** Tells the events of one headset to whoever is connected to it. */
export class HeadsetEventsOrchestrator {
  private handlers: Partial<Record<HeadsetEvent, (isMuted: boolean) => void>> = {};

  subscribe(subscriptions: HeadsetSubscriptions): void {
    this.handlers = {
      'end-call': () => subscriptions.onEndCall(),
      'phone-mute': (isMuted) => subscriptions.onPhoneMute(isMuted),
      'reject-incoming-call': () => subscriptions.onRejectIncomingCall(),
      'answer-incoming-call': () => subscriptions.onAnswerIncomingCall(),
    };
  }

  unsubscribe(): void {
    this.handlers = {};
  }

  /** `isMuted` belongs to "phone-mute". */
  emit(event: HeadsetEvent, isMuted = false): void {
    hardwareLogger('event %s', event);
    // Runs the callback synchronously, so an error it throws comes back to the code that emits.
    this.handlers[event]?.(isMuted);
  }
}
