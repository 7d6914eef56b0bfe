/*
 * German patterns for durations and their units, in ICU message syntax.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * The plural branch follows `value`: 1 gives "Tag", while 0 and 2 give "Tage". `hoursUnit` yields
 * the bare word, `hoursUnitWithValue` the number as well, as in "2 Stunden".
 */
export const de = {
  longFormatting: '{minutes} {seconds}',
  duration: '{value} {unit}',
  timerFormatting: '{minutes}:{seconds}',
  daysUnit: '{value, plural, one {Tag} other {Tage}}',
  hoursUnit: '{value, plural, one {Stunde} other {Stunden}}',
  hoursUnitWithValue: '{value} {value, plural, one {Stunde} other {Stunden}}',
  minutesUnit: '{value, plural, one {Minute} other {Minuten}}',
  secondsUnit: '{value, plural, one {Sekunde} other {Sekunden}}',
} satisfies Texts<typeof en>;
