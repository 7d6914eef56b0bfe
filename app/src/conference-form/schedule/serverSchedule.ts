/*
 * Converts a schedule between the form's shape and the server's, in both directions. On the way
 * out, strings become numbers, moments become local text with an offset, and weekday names become
 * numbers from 1. On the way back, dates may be missing and unknown choices fall back to a
 * default, so the result is a LoadedSchedule rather than a full one.
 */
import type { ConferenceSchedule as ServerConferenceSchedule } from '@pelora/vcs-api';
import { format, parseISO } from 'date-fns';

import { type ConferenceSchedule, DAILY_MODES, FREQUENCIES, type LoadedSchedule, WEEKDAY_NAMES } from './values';

/** Local time, with the offset that holds at that moment. */
const SERVER_DATE_TIME_FORMAT = "yyyy-MM-dd'T'HH:mm:ss.SSSxxx";

/**
 * Cuts the text without converting it: "2024-05-01T23:30:00.000+03:00" gives "2024-05-01", the day
 * as written, whatever the local zone.
 */
const toDay = (dateTime: string) => dateTime.slice(0, 'yyyy-MM-dd'.length);

export function toServerConferenceSchedule({
  isEnableSchedule,
  timestamp,
  duration,
  repeat,
}: ConferenceSchedule): ServerConferenceSchedule {
  // Weekdays keep the order of choosing: ['wednesday', 'monday'] is sent as [3, 1]. `format`
  // throws on an invalid date, so both moments must be real ones.
  return {
    duration: Number(duration),
    enabled: isEnableSchedule,
    endType: repeat.endType === 'after_end_date' ? 'until' : 'forever',
    repeat: repeat.isRepeatEnabled,
    interval: Number(repeat.interval),
    intervalTypeDays: repeat.intervalTypeDays,
    intervalTypeMonths:
      repeat.intervalTypeMonths === 'by_weekday_in_month' ? 'by_first_weekday_in_month' : 'by_day_of_month',
    frequency: repeat.frequency,
    endDate: toDay(format(repeat.endDate, SERVER_DATE_TIME_FORMAT)),
    startDate: format(timestamp, SERVER_DATE_TIME_FORMAT),
    weekDays: repeat.weekDays.map((day) => WEEKDAY_NAMES.indexOf(day) + 1),
  };
}

/** Unlike `new Date`, it reads a day without a time as a local one. */
const toTimestamp = (text: string | undefined) => (text ? parseISO(text).getTime() || undefined : undefined);

/** UTC is nobody's calendar: only another offset tells where the conference was planned. */
const toPlannedDay = (text = '') => (/[+-]\d\d:?\d\d$/.test(text) ? toTimestamp(toDay(text)) : undefined);

/**
 * The tuple type demands at least one choice, so there is always a fallback: an unknown frequency
 * is read as 'daily'.
 */
const orFirst = <Choice>(choices: readonly [Choice, ...Choice[]], value: unknown): Choice =>
  choices.find((choice) => choice === value) ?? choices[0];

export function toConferenceSchedule(schedule: ServerConferenceSchedule | undefined): LoadedSchedule | undefined {
  if (!schedule) return undefined;
  // Both spellings are read as the weekday mode, though only the first is ever sent.
  const isByWeekday = ['by_first_weekday_in_month', 'by_weekday_in_month'].includes(schedule.intervalTypeMonths);
  // A weekday number outside 1 to 7 finds no name and is dropped by `flatMap`, so 0 or 8 leaves no
  // gap in the list.
  return {
    isEnableSchedule: schedule.enabled,
    timestamp: toTimestamp(schedule.startDate),
    startDay: toPlannedDay(schedule.startDate),
    duration: String(schedule.duration),
    repeat: {
      isRepeatEnabled: schedule.repeat,
      frequency: orFirst(FREQUENCIES, schedule.frequency),
      interval: String(schedule.interval),
      endType: ['until', 'after_end_date'].includes(schedule.endType) ? 'after_end_date' : 'forever',
      endDate: toTimestamp(schedule.endDate && toDay(schedule.endDate)),
      weekDays: schedule.weekDays.flatMap((number) => WEEKDAY_NAMES[number - 1] ?? []),
      intervalTypeDays: orFirst(DAILY_MODES, schedule.intervalTypeDays),
      intervalTypeMonths: isByWeekday ? 'by_weekday_in_month' : 'by_day_of_month',
    },
  };
}
