import { getWeekdayName } from '@pelora/utils';
import {
  addDays,
  differenceInCalendarDays,
  differenceInCalendarMonths,
  differenceInCalendarWeeks,
  getDate,
} from 'date-fns';

import type { LoadedSchedule } from './values';

type Rule = LoadedSchedule['repeat'];

/** In days. The largest interval, counted in months. */
const LONGEST_WAIT = 999 * 31;

function fits(rule: Rule, first: number, day: number): boolean {
  const isDue = (count: number) => count % (Number(rule.interval) || 1) === 0;
  const weekday = getWeekdayName(day);
  const firstWeekday = getWeekdayName(first);
  if (rule.frequency === 'daily')
    return rule.intervalTypeDays === 'workdays'
      ? !['saturday', 'sunday'].includes(weekday)
      : isDue(differenceInCalendarDays(day, first));
  if (rule.frequency === 'weekly') {
    const weekDays = rule.weekDays.length > 0 ? rule.weekDays : [firstWeekday];
    return weekDays.includes(weekday) && isDue(differenceInCalendarWeeks(day, first, { weekStartsOn: 1 }));
  }
  const isDay =
    rule.intervalTypeMonths === 'by_weekday_in_month'
      ? weekday === firstWeekday && getDate(day) <= 7
      : getDate(day) === getDate(first);
  return isDay && isDue(differenceInCalendarMonths(day, first));
}

/**
 * When a running series starts next, whatever its end. Its rule counts in the calendar of whoever planned it, where the
 * first start may lie on the day before or after.
 */
export function findNextStart(
  { timestamp: start, startDay: first = start, repeat: rule }: LoadedSchedule,
  isAhead: (timestamp: number) => boolean,
): number | undefined {
  if (start === undefined || first === undefined) return undefined;
  const passed = Math.max(0, differenceInCalendarDays(Date.now(), start));
  for (let days = passed; days <= passed + LONGEST_WAIT; days += 1) {
    const next = addDays(start, days).getTime();
    if (isAhead(next) && fits(rule, first, addDays(first, days).getTime())) return next;
  }
  return undefined;
}
