import type { Texts } from '../catalogue';
import type { en } from './en';

// 2, 5 and 21 all meet the same two branches, hence abbreviations that fit every number.
export const ru = {
  longFormatting: '{minutes} {seconds}',
  duration: '{value} {unit}',
  timerFormatting: '{minutes}:{seconds}',
  daysUnit: '{value, plural, one {дн.} other {дн.}}',
  hoursUnit: '{value, plural, one {ч} other {ч}}',
  hoursUnitWithValue: '{value} {value, plural, one {ч} other {ч}}',
  minutesUnit: '{value, plural, one {мин} other {мин}}',
  secondsUnit: '{value, plural, one {с} other {с}}',
} satisfies Texts<typeof en>;
