import { createIntervalRequester } from '@pelora/timeout-requester';

const MINUTE = 60_000;

/** Whoever comes back sooner is still in the call, as on the way from one room to the next. */
const LONGEST_NAP = 5 * MINUTE;

/** Awake. A call that has lived on for so long after a sleep was not broken by it. */
const REMEMBERED_MINUTES = 3;

/** Tells when the computer falls asleep or wakes up. Returns the end of it. */
export type SleepNews = (listener: () => void) => () => void;

const readClocks = () => ({ time: Date.now(), uptime: performance.now() });

/**
 * Whether the computer has lately slept for long, in one go or in several. Its timers stand still meanwhile and come late;
 * `performance.now()` goes on in some systems only. The time of day always does, but is also set by hand: where there are
 * news of sleep, it counts only together with them.
 */
export class SleepWatch {
  /** One for each of the last minutes awake. */
  private marks: (ReturnType<typeof readClocks> & { hasNews: boolean })[] = [];
  private readonly marking = createIntervalRequester({
    request: async () => this.mark(),
    requestInterval: MINUTE,
  });
  private stopListening: (() => void) | undefined;

  constructor(private readonly news?: SleepNews) {}

  start(): void {
    if (this.marks.length) return;
    this.marking.start();
    this.stopListening = this.news?.(() => {
      this.marks.at(-1)!.hasNews = true;
    });
  }

  stop(): void {
    this.stopListening?.();
    this.marking.stop();
    this.marks = [];
  }

  hasSleptLong(): boolean {
    if (this.measure('uptime') > LONGEST_NAP) return true;
    return this.measure('time') > LONGEST_NAP && (!this.news || this.marks.some(({ hasNews }) => hasNews));
  }

  /** By how much the marks came late. */
  private measure(clock: 'time' | 'uptime'): number {
    const readings = [...this.marks, readClocks()].map((reading) => reading[clock]);
    return readings.reduce((sum, reading, index) => {
      const previous = readings[index - 1] ?? reading;
      return sum + Math.max(0, reading - previous - MINUTE);
    }, 0);
  }

  private mark(): void {
    this.marks.push({ ...readClocks(), hasNews: false });
    if (this.marks.length > REMEMBERED_MINUTES) this.marks.shift();
  }
}
