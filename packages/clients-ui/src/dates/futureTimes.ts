type TimeTest = (time: Date) => boolean;

/** Whether a time is later than now and `delta` milliseconds. */
export const isAfterNowPlus =
  (delta: number): TimeTest =>
  (time) =>
    Date.now() + delta < time.getTime();

/** The time in milliseconds, or undefined when there is none or the test refuses it. */
export const acceptedTimestamp = (date: Date | null, isAccepted: TimeTest): number | undefined =>
  date && isAccepted(date) ? date.getTime() : undefined;
