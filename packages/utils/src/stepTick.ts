import { msPerMinute } from './time';

/** All in ms; the two dates since the epoch. */
export type StepTick = {
  /** The earliest start that may be proposed. */
  freshDate: number;
  /** What is earlier than this is too late to be chosen. */
  minDate: number;
};

/** By arithmetic: in the hour that repeats when summer time ends, a date's setters jump back to its first pass. */
export const cutSeconds = (timestamp: number): number => timestamp - (timestamp % msPerMinute);

/** The next mark of `step` minutes on the local clock that is more than `delta` minutes after the present minute. */
export function getNextStepTick({ currentTime = Date.now(), delta = 1, step = 5 } = {}): StepTick {
  const toMark = step - (new Date(currentTime).getMinutes() % step);
  const freshDate = cutSeconds(currentTime) + (toMark <= delta ? toMark + step : toMark) * msPerMinute;
  return { freshDate, minDate: currentTime + delta * msPerMinute };
}

/** The same for whenever it is called. */
export const createNextStepTick = (options: { step?: number; delta?: number }) => (): StepTick =>
  getNextStepTick(options);

/** The next beginning of a local day that is more than `delta` minutes away. */
export function getNextDayTick({ currentTime = Date.now(), delta = 1 } = {}): StepTick {
  const now = new Date(currentTime);
  // From the calendar: a day may have 23 or 25 hours, or begin at one o'clock.
  const startOfDayIn = (days: number) => new Date(now.getFullYear(), now.getMonth(), now.getDate() + days).getTime();
  const minDate = currentTime + delta * msPerMinute;
  return { freshDate: startOfDayIn(startOfDayIn(1) > minDate ? 1 : 2), minDate };
}

export const isNotBeforeMinDate =
  ({ getMinDate }: { getMinDate: () => number }) =>
  (value: number | undefined): boolean =>
    value !== undefined && value >= getMinDate();
