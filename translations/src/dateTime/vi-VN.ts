/*
 * Vietnamese patterns for durations and their units, in ICU message syntax.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * Vietnamese nouns don't change with number, so both branches hold the same word: 1 and 5 give "1
 * giờ" and "5 giờ".
 */
export const viVN = {
  longFormatting: '{minutes} {seconds}',
  duration: '{value} {unit}',
  timerFormatting: '{minutes}:{seconds}',
  daysUnit: '{value, plural, one {ngày} other {ngày}}',
  hoursUnit: '{value, plural, one {giờ} other {giờ}}',
  hoursUnitWithValue: '{value} {value, plural, one {giờ} other {giờ}}',
  minutesUnit: '{value, plural, one {phút} other {phút}}',
  secondsUnit: '{value, plural, one {giây} other {giây}}',
} satisfies Texts<typeof en>;
