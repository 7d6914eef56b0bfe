import type { Ref } from 'react';

import { PickerInput, type PickerInputProps } from './PickerInput';

type DateTimePickerInputProps = Pick<
  PickerInputProps,
  'value' | 'icon' | 'label' | 'locale' | 'trailing' | 'onClick' | 'onKeyDown'
> & {
  showTimeSelectOnly?: boolean;
  className?: string;
  ref?: Ref<HTMLInputElement>;
};

/** For a date or a time that can only be chosen. The picker adds the properties that it needs, and more. */
export function DateTimePickerInput({
  showTimeSelectOnly,
  className,
  ref,
  value,
  icon,
  label,
  locale,
  trailing,
  onClick,
  onKeyDown,
}: DateTimePickerInputProps) {
  return (
    <PickerInput
      {...{ value, icon, label, locale, trailing, onClick, onKeyDown }}
      readOnly
      isDisableFormat={showTimeSelectOnly}
      refInput={ref}
      inputClassName={className}
    />
  );
}
