/*
 * Puts spans of milliseconds into words, as a length or as a distance from now. For a length,
 * `getRemainingTime` chooses a method of `IntlDurationFormatter` by size, and the method splits
 * the span into units that `joinUnits` cuts down and joins. For a distance, `relativeTime` looks
 * up one unit in a table and leaves the wording to `Intl`. The formatter holds nothing but its
 * locale.
 */
import { msPerDay, msPerHour, msPerMinute, msPerSecond, msPerWeek } from './time';

type Unit = 'month' | 'day' | 'hour' | 'minute' | 'second';

/**
 * Lengths count 31 days to a month, relative times 30: 30 days are still days in
 * `getRemainingTime` but already a month in `relativeTime`.
 */
const msPerLongMonth = 31 * msPerDay;
const msPerMonth = 30 * msPerDay;
const msPerYear = 365 * msPerDay;

/** Writes durations, given in ms, in the short words of a language: "2h, 5m". */
export class IntlDurationFormatter {
  constructor(private readonly locale: string) {}

  formatSeconds(duration: number): string {
    return this.formatUnit(Math.floor(duration / msPerSecond), 'second');
  }

  formatMinutes(duration: number): string {
    return this.joinUnits([[duration / msPerMinute, 'minute']]);
  }

  formatHoursAndMinutes(duration: number): string {
    return this.joinUnits([
      [duration / msPerHour, 'hour'],
      [(duration % msPerHour) / msPerMinute, 'minute'],
    ]);
  }

  formatDaysAndHours(duration: number): string {
    return this.joinUnits([
      [duration / msPerDay, 'day'],
      [(duration % msPerDay) / msPerHour, 'hour'],
    ]);
  }

  /**
   * The hours can be taken from the whole duration because a long month is a whole number of days.
   * 32 days and 5 hours give 1 month, 1 day and 5 hours.
   */
  formatMonthsDaysAndHours(duration: number): string {
    return this.joinUnits([
      [duration / msPerLongMonth, 'month'],
      [(duration % msPerLongMonth) / msPerDay, 'day'],
      [(duration % msPerDay) / msPerHour, 'hour'],
    ]);
  }

  private formatUnit(amount: number, unit: Unit): string {
    return new Intl.NumberFormat(this.locale, { style: 'unit', unit, unitDisplay: 'narrow' }).format(amount);
  }

  /** Only whole units, and none of which there is not one. */
  private joinUnits(parts: [amount: number, unit: Unit][]): string {
    // Filtering comes before rounding, so 2 h and 30 s lose their 0.5 minutes and leave the hours
    // alone. If no unit reaches 1, the result is an empty text.
    const texts = parts
      .filter(([amount]) => amount >= 1)
      .map(([amount, unit]) => this.formatUnit(Math.floor(amount), unit));
    return new Intl.ListFormat(this.locale, { type: 'unit', style: 'short' }).format(texts);
  }
}

/** How long it is to a moment, or since it. Nothing from a year on. */
export function getRemainingTime(
  timestamp: number,
  locale: string,
  { isOnlyInFuture = false, now = Date.now() }: { isOnlyInFuture?: boolean; now?: number } = {},
): string | undefined {
  const formatter = new IntlDurationFormatter(locale);
  if (isOnlyInFuture && timestamp <= now) return formatter.formatSeconds(0);
  const distance = Math.abs(timestamp - now);
  if (distance < msPerMinute) return formatter.formatSeconds(distance);
  if (distance < msPerHour) return formatter.formatMinutes(distance);
  if (distance < msPerDay) return formatter.formatHoursAndMinutes(distance);
  if (distance < msPerLongMonth) return formatter.formatDaysAndHours(distance);
  return distance < msPerYear ? formatter.formatMonthsDaysAndHours(distance) : undefined;
}

/**
 * The limits must ascend, since `find` takes the first one above the distance.
 */
const RELATIVE_UNITS = [
  { until: msPerMinute, unit: 'second', ms: msPerSecond },
  { until: msPerHour, unit: 'minute', ms: msPerMinute },
  { until: msPerDay, unit: 'hour', ms: msPerHour },
  { until: msPerWeek, unit: 'day', ms: msPerDay },
  { until: msPerMonth, unit: 'week', ms: msPerWeek },
  { until: msPerYear, unit: 'month', ms: msPerMonth },
] as const;
const YEAR = { unit: 'year', ms: msPerYear } as const;

/** "5 minutes ago", "yesterday". */
export function relativeTime({
  timestamp,
  locale,
  current = Date.now(),
}: {
  timestamp: number;
  locale: string;
  current?: number;
}): string {
  const difference = current - timestamp;
  const { unit, ms } = RELATIVE_UNITS.find(({ until }) => Math.abs(difference) < until) ?? YEAR;
  // Rounding down before the sign is turned cuts the past and rounds the future up: 90 s ago is 1
  // minute ago, 90 s ahead is in 2 minutes.
  return new Intl.RelativeTimeFormat(locale, { numeric: 'auto' }).format(-Math.floor(difference / ms), unit);
}
