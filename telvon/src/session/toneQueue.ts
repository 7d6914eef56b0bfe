import { C, checkToneStatus, DTMF, type DTMFOptions, normalizeTone } from './dtmf';
import type { RTCSession } from './rtcSession';

export type ToneOptions = DTMFOptions & {
  /** Silence in ms between two tones. */
  interToneGap?: number;
};

/** Sends tones one after the other, each as long as a key is pressed. */
export class ToneQueue {
  readonly #tones: { tone: string; options: DTMFOptions & { duration: number }; gap: number }[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly session: RTCSession) {}

  /** Throws before anything is sent when one of the tones doesn't exist. */
  send(tones: string | number, { interToneGap = C.DEFAULT_INTER_TONE_GAP, ...options }: ToneOptions = {}): void {
    if (tones === undefined) throw new TypeError('Not enough arguments');
    checkToneStatus(this.session.status);
    const { duration = C.DEFAULT_DURATION } = options;
    const bounded = { ...options, duration: Math.min(Math.max(duration, C.MIN_DURATION), C.MAX_DURATION) };
    const gap = Math.max(interToneGap, C.MIN_INTER_TONE_GAP);
    const texts = Array.from(String(tones));
    this.#tones.push(
      ...(texts.length ? texts : ['']).map((tone) => ({ tone: normalizeTone(tone), options: bounded, gap })),
    );
    if (!this.#timer) this.#sendNext();
  }

  #sendNext(): void {
    const next = this.#tones.shift();
    this.#timer = next && setTimeout(() => this.#sendNext(), next.options.duration + next.gap);
    if (next) new DTMF(this.session).send(next.tone, next.options);
  }

  stop(): void {
    this.#tones.length = 0;
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }
}
