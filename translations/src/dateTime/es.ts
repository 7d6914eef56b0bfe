/*
 * Spanish patterns for durations and their units, in ICU message syntax.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * For `value` 1 the unit reads "hora", for 0 or 2 "horas". The words `plural`, `one` and `other`
 * belong to the syntax and stay untranslated; `other` is the branch ICU requires.
 */
export const es = {
  longFormatting: '{minutes} {seconds}',
  duration: '{value} {unit}',
  timerFormatting: '{minutes}:{seconds}',
  daysUnit: '{value, plural, one {día} other {días}}',
  hoursUnit: '{value, plural, one {hora} other {horas}}',
  hoursUnitWithValue: '{value} {value, plural, one {hora} other {horas}}',
  minutesUnit: '{value, plural, one {minuto} other {minutos}}',
  secondsUnit: '{value, plural, one {segundo} other {segundos}}',
} satisfies Texts<typeof en>;
