import { noop } from '@pelora/utils';
import Calendar from 'react-datepicker';

import { DatePickerFrame } from '../DatePickerFrame/DatePickerFrame';
import { DateTimePickerInput } from '../PickerInput/DateTimePickerInput';
import type { PickerInputProps } from '../PickerInput/PickerInput';
import { useFuturePicker } from '../useFuturePicker';

export type DateTimePickerProps = Pick<PickerInputProps, 'locale' | 'label' | 'icon' | 'trailing'> & {
  /** Without one the current time is shown, and not reported. */
  value?: Date | number | string;
  /** Such as "d MMMM, yyyy". A date has to come back from the text in this format. */
  dateFormat?: string;
  timeFormat?: string;
  /** Minutes between the times in the list. */
  timeIntervals?: number;
  /** Only times are offered that are later than now by so many ms. */
  deltaMinEnabledTime?: number;
  showTimeSelect?: boolean;
  showTimeSelectOnly?: boolean;
  onChange?: (date: Date | null) => void;
};

/** A day from today on, a time in the future, or both. They can be chosen, not typed. */
export function DateTimePicker({
  value,
  dateFormat,
  timeFormat,
  timeIntervals = 1,
  deltaMinEnabledTime = 0,
  showTimeSelect = false,
  showTimeSelectOnly = false,
  locale = '',
  label = '',
  icon,
  trailing,
  onChange = noop,
}: DateTimePickerProps) {
  const calendar = useFuturePicker({ locale, label, deltaMinEnabledTime });
  return (
    <DatePickerFrame>
      <Calendar
        {...calendar}
        dateFormat={dateFormat}
        timeFormat={timeFormat}
        timeIntervals={timeIntervals}
        showTimeSelect={showTimeSelect}
        showTimeSelectOnly={showTimeSelectOnly}
        selected={value === undefined ? calendar.minDate : new Date(value)}
        onChange={(date: Date | null) => onChange(date)}
        customInput={<DateTimePickerInput {...{ showTimeSelectOnly, locale, label, icon, trailing }} />}
      />
    </DatePickerFrame>
  );
}
