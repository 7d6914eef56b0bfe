/*
 * Chinese wording for times and durations, checked at compile time against the keys of the English
 * table. The import of `en` is type-only, so no English text is loaded through it.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * Chinese nouns keep one form for every count, so `one` and `other` hold the same word:
 * `hoursUnitWithValue` gives "1 小时" and "2 小时".
 */
export const zh = {
  longFormatting: '{minutes} {seconds}',
  duration: '{value} {unit}',
  timerFormatting: '{minutes}:{seconds}',
  daysUnit: '{value, plural, one {天} other {天}}',
  hoursUnit: '{value, plural, one {小时} other {小时}}',
  hoursUnitWithValue: '{value} {value, plural, one {小时} other {小时}}',
  minutesUnit: '{value, plural, one {分钟} other {分钟}}',
  secondsUnit: '{value, plural, one {秒} other {秒}}',
} satisfies Texts<typeof en>;
