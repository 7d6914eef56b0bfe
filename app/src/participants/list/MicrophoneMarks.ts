import { createAtom } from 'mobx';

import type { ParticipantFields } from '../contracts';

/** For so long somebody who has gone quiet still counts as having spoken. */
export const MIC_ACTIVITY_WINDOW_MS = 15_000;
const TICK_MS = 1000;

let ticking: ReturnType<typeof setInterval> | undefined;
/** One clock for everybody. It ticks only while a countdown is watched. */
const clock = createAtom(
  'microphoneClock',
  () => (ticking = setInterval(() => clock.reportChanged(), TICK_MS)),
  () => clearInterval(ticking),
);

/** When the people of one list stopped speaking. */
export class MicrophoneMarks {
  readonly #quietSince = new Map<string, number>();

  /** Notes what became of a microphone between two lists. */
  maybeUpdateTimestamp(previous: ParticipantFields, { number, isActiveMic }: ParticipantFields): void {
    if (isActiveMic) this.#quietSince.delete(number);
    else if (previous.isActiveMic) this.#quietSince.set(number, Date.now());
  }

  /** Milliseconds of silence; nothing for who speaks, never spoke, or stopped too long ago. Observable. */
  getRecentSilence(number: string): number | undefined {
    const since = this.#quietSince.get(number);
    if (since === undefined) return undefined;
    const silence = Date.now() - since;
    if (silence > MIC_ACTIVITY_WINDOW_MS) return undefined;
    clock.reportObserved();
    return silence;
  }

  forget(number: string): void {
    this.#quietSince.delete(number);
  }

  reset(): void {
    this.#quietSince.clear();
  }
}
