export const msPerSecond = 1000;
export const msPerMinute = 60 * msPerSecond;
export const msPerHour = 60 * msPerMinute;
export const msPerDay = 24 * msPerHour;
export const msPerWeek = 7 * msPerDay;
export const minutesPerHour = 60;
export const hourPerDay = 24;

export type TimerOptions = {
  durationMS: number;
  /** With "hours" the text starts with hours, otherwise with minutes. */
  maxPeriod?: 'hours' | 'minutes';
  /** Stops the text at 24 hours. Without a limit only the last two digits of the hours are shown. */
  isHoursLimited?: boolean;
};

function toTwoDigits(value: number): string {
  return String(Math.floor(value)).padStart(2, '0').slice(-2);
}

/** A running time as "01:02:03" or "02:03"; nothing before it has begun. */
export function getTimer({ durationMS, maxPeriod, isHoursLimited = true }: TimerOptions): string | undefined {
  if (durationMS <= 0) return undefined;
  const hours = toTwoDigits(durationMS / msPerHour);
  const minutesAndSeconds = `${toTwoDigits((durationMS % msPerHour) / msPerMinute)}:${toTwoDigits((durationMS % msPerMinute) / msPerSecond)}`;
  if (maxPeriod !== 'hours') return durationMS >= msPerHour ? '60:00' : minutesAndSeconds;
  return isHoursLimited && durationMS >= msPerDay ? '24:00:00' : `${hours}:${minutesAndSeconds}`;
}

/** `seconds` since the epoch. */
export function getFormattedDate(seconds: number, locale?: string, options?: Intl.DateTimeFormatOptions): string {
  return new Intl.DateTimeFormat(locale, options).format(seconds * msPerSecond);
}

/** Date and time of day of a moment given in ms since the epoch. What is no moment comes back as it is. */
export function toLocaleDateString<Value extends number | string>(value: Value, locale?: string): Value | string {
  const date = new Date(Number(value));
  if (Number.isNaN(date.getTime())) return value;
  return date.toLocaleString(locale, {
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    minute: 'numeric',
    // Not `hour12: false`, with which some locales write midnight as 24:00.
    hourCycle: 'h23',
  });
}

export function getTimestampFromDate(value: string | number | Date): number | undefined {
  const timestamp = new Date(value).getTime();
  return Number.isNaN(timestamp) ? undefined : timestamp;
}

export function getTimestampInSecondsFromDate(value: string | number | Date): number | undefined {
  const timestamp = getTimestampFromDate(value);
  return timestamp === undefined ? undefined : Math.trunc(timestamp / msPerSecond);
}

export function parseSecondsToMilliseconds(seconds: number | undefined): number | undefined {
  return seconds === undefined ? undefined : seconds * msPerSecond;
}
