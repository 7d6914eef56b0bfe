/** As a client's form gives it. Only the first start counts here: repetitions are kept, not reckoned. */
const PLAIN_SCHEDULE = {
  enabled: true,
  startDate: null as string | null,
  /** In minutes. */
  duration: 30,
  repeat: false,
  frequency: 'daily',
  interval: 1,
  weekDays: [] as number[],
  intervalTypeDays: 'every_n_days',
  intervalTypeMonths: 'by_day_of_month',
  endType: 'forever',
  endDate: null as string | null,
};

export type Schedule = typeof PLAIN_SCHEDULE;

/** The short form, of lists and of temporary conferences: the date in seconds, the duration in minutes. */
export type Start = { date: number; duration: number; call?: boolean };

export const completeSchedule = (given: Partial<Schedule>): Schedule => ({ ...PLAIN_SCHEDULE, ...given });

export const toSchedule = ({ date, duration }: Start): Schedule =>
  completeSchedule({ startDate: new Date(date * 1000).toISOString(), duration });

export function findFirstStart(schedule: Schedule | null): Start | undefined {
  const date = Math.floor(Date.parse(schedule?.startDate ?? '') / 1000);
  return schedule?.enabled && !Number.isNaN(date) ? { date, duration: schedule.duration } : undefined;
}

/** A longer timer would go off at once. */
const LONGEST_WAIT = 2 ** 31 - 1;

/** Goes off once, at the moment that it was last set to. It keeps no process alive. */
export class Alarm {
  #timer?: NodeJS.Timeout;

  constructor(private readonly ring: () => void) {}

  /** In seconds. Nothing, or a moment that has passed, switches it off. */
  set(date: number | undefined): void {
    clearTimeout(this.#timer);
    const wait = (date ?? 0) * 1000 - Date.now();
    if (wait <= 0) return;
    const isFar = wait > LONGEST_WAIT;
    this.#timer = setTimeout(isFar ? () => this.set(date) : this.ring, Math.min(wait, LONGEST_WAIT)).unref();
  }
}
