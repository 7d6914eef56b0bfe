import { noop } from '@pelora/utils';
import { type Ref, useMemo } from 'react';

import { resolveMaskedInputChange } from '../maskedInput';
import { PickerInput, type PickerInputProps } from './PickerInput';

export type EditablePickerInputProps = Omit<PickerInputProps, 'isDisableFormat' | 'refInput' | 'inputClassName'> & {
  /** What may be typed, such as "dd.MM.yyyy". */
  pattern: string;
  className?: string;
  ref?: Ref<HTMLInputElement>;
};

/** For a date or a time that can be typed, too. The picker adds the properties that it needs. */
export function EditablePickerInput({ pattern, className, ref, onChange = noop, ...input }: EditablePickerInputProps) {
  const onMaskedChange = useMemo(() => resolveMaskedInputChange(pattern, onChange), [pattern, onChange]);
  return <PickerInput {...input} isDisableFormat refInput={ref} inputClassName={className} onChange={onMaskedChange} />;
}
EditablePickerInput.displayName = 'EditablePickerInput';
