import { noop } from '@pelora/utils';
import { useMemo } from 'react';
import Calendar from 'react-datepicker';

import { DatePickerFrame } from '../DatePickerFrame/DatePickerFrame';
import { localeDatePattern } from '../mask';
import { EditablePickerInput, type EditablePickerInputProps } from '../PickerInput/EditablePickerInput';
import { useFuturePicker } from '../useFuturePicker';

export type DatePickerProps = Pick<
  EditablePickerInputProps,
  | 'locale'
  | 'label'
  | 'icon'
  | 'trailing'
  | 'disabled'
  | 'invalid'
  | 'helperText'
  | 'showErrorsOnlyAfterBlur'
  | 'persistentHelperText'
> & {
  /** In milliseconds since 1970. Once there is one it can be changed, but not taken away. */
  value?: number;
  /** Only times are accepted that are later than now by so many ms. */
  deltaMinEnabledTime?: number;
  onChange?: (value: number) => void;
};

/** A day from today on, typed or chosen in a calendar. The time of `value` stays. */
export function DatePicker({ value, deltaMinEnabledTime = 0, onChange = noop, ...input }: DatePickerProps) {
  const { locale, label, disabled } = input;
  const pattern = useMemo(() => localeDatePattern(locale), [locale]);
  const calendar = useFuturePicker({ locale, label, deltaMinEnabledTime });
  return (
    <DatePickerFrame>
      <Calendar
        {...calendar}
        strictParsing
        dateFormat={pattern}
        disabled={disabled}
        selected={value === undefined ? null : new Date(value)}
        onChange={(date: Date | null) => {
          if (date) onChange(date.getTime());
        }}
        customInput={<EditablePickerInput {...input} pattern={pattern} />}
      />
    </DatePickerFrame>
  );
}
