/*
 * Lets a time be typed or picked from a list, and reports it as a timestamp. `useFuturePicker`
 * supplies the settings that the picker shares with the other date controls, among them the filter
 * for allowed times. What the picker returns goes through that filter again before `onChange` is
 * called.
 */
import { noop } from '@pelora/utils';
import Calendar from 'react-datepicker';

import type { DatePickerProps } from '../DatePicker/DatePicker';
import { DatePickerFrame } from '../DatePickerFrame/DatePickerFrame';
import { acceptedTimestamp } from '../futureTimes';
import { TIME_PATTERN } from '../mask';
import { EditablePickerInput } from '../PickerInput/EditablePickerInput';
import { useFuturePicker } from '../useFuturePicker';

export type TimePickerProps = DatePickerProps & {
  /** Minutes between the times in the list. */
  timeIntervals?: number;
};

/** A time in the future, typed or chosen in a list. The day of `value` stays. */
export function TimePicker({
  value,
  deltaMinEnabledTime = 0,
  timeIntervals = 1,
  onChange = noop,
  ...input
}: TimePickerProps) {
  // Read without being removed from `input`, since the text field needs them as well.
  const { locale, label, disabled } = input;
  const calendar = useFuturePicker({ locale, label, deltaMinEnabledTime });
  return (
    <DatePickerFrame>
      <Calendar
        {...calendar}
        strictParsing
        showTimeSelect
        showTimeSelectOnly
        dateFormat={TIME_PATTERN}
        timeFormat={TIME_PATTERN}
        timeIntervals={timeIntervals}
        disabled={disabled}
        selected={value === undefined ? null : new Date(value)}
        onChange={(date: Date | null) => {
          // Uses the very filter that the picker was given, so the list and the final check agree.
          const timestamp = acceptedTimestamp(date, calendar.filterTime);
          // Compared with undefined because 0 is a valid timestamp. A refused time is not
          // reported, and `value` stays as it was.
          if (timestamp !== undefined) onChange(timestamp);
        }}
        customInput={<EditablePickerInput {...input} pattern={TIME_PATTERN} />}
      />
    </DatePickerFrame>
  );
}
