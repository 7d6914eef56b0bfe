/**
 * English patterns for durations, whose keys the other languages are checked against and the
 * descriptors are built from. The names in braces are placeholders, to be kept unchanged in a
 * translation; 1 selects "day", 0 and 2 "days".
 */
export const en = {
  longFormatting: '{minutes} {seconds}',
  duration: '{value} {unit}',
  timerFormatting: '{minutes}:{seconds}',
  daysUnit: '{value, plural, one {day} other {days}}',
  hoursUnit: '{value, plural, one {hour} other {hours}}',
  hoursUnitWithValue: '{value} {value, plural, one {hour} other {hours}}',
  minutesUnit: '{value, plural, one {minute} other {minutes}}',
  secondsUnit: '{value, plural, one {second} other {seconds}}',
};
