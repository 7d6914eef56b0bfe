/*
 * French patterns for durations and their units, in ICU message syntax.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * French counts 0 as singular, unlike English: by its plural rules 0 and 1 both take `one`, giving
 * "0 heure" and "1 heure", and 2 takes `other`, giving "2 heures".
 */
export const fr = {
  longFormatting: '{minutes} {seconds}',
  duration: '{value} {unit}',
  timerFormatting: '{minutes}:{seconds}',
  daysUnit: '{value, plural, one {jour} other {jours}}',
  hoursUnit: '{value, plural, one {heure} other {heures}}',
  hoursUnitWithValue: '{value} {value, plural, one {heure} other {heures}}',
  minutesUnit: '{value, plural, one {minute} other {minutes}}',
  secondsUnit: '{value, plural, one {seconde} other {secondes}}',
} satisfies Texts<typeof en>;
