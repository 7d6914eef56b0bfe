import { noop } from '@pelora/utils';
import { type FocusEvent, type Ref, useState } from 'react';

import { completeMaskedText } from '../mask';
import { resolveMaskedInputChange } from '../maskedInput';
import { PickerInput, type PickerInputProps } from './PickerInput';

export type EditablePickerInputProps = Omit<PickerInputProps, 'isDisableFormat' | 'refInput' | 'inputClassName'> & {
  /** What may be typed, such as "dd.MM.yyyy". */
  pattern: string;
  className?: string;
  ref?: Ref<HTMLInputElement>;
};

/** For a date or a time that can be typed, too. The picker adds the properties that it needs. */
export function EditablePickerInput({
  pattern,
  className,
  ref,
  value = '',
  onChange = noop,
  onBlur = noop,
  ...input
}: EditablePickerInputProps) {
  /** Of a text such as "9:30", which counts as the field is left. The picker has forgotten by then what was typed. */
  const [fullText, setFullText] = useState('');
  const change = resolveMaskedInputChange(pattern, value, (event) => {
    const text = event.currentTarget.value;
    const full = completeMaskedText(text, pattern);
    setFullText(full === text ? '' : full);
    onChange(event);
  });
  const leave = (event: FocusEvent<HTMLInputElement>) => {
    if (fullText) {
      event.currentTarget.value = fullText;
      setFullText('');
      onChange(event);
    }
    onBlur(event);
  };
  return (
    <PickerInput
      {...input}
      isDisableFormat
      value={value}
      refInput={ref}
      inputClassName={className}
      onChange={change}
      onBlur={leave}
    />
  );
}
EditablePickerInput.displayName = 'EditablePickerInput';
