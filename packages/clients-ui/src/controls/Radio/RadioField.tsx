/*
 * Puts a `Radio` into a wrapping form row; the title goes to the row alone, everything else to the
 * radio.
 */
import { FormFieldRow, type FormFieldRowProps } from '../FormFieldRow/FormFieldRow';
import { Radio, type RadioProps } from './Radio';

export type RadioFieldProps = RadioProps & Pick<FormFieldRowProps, 'title'>;

export function RadioField({ title, ...radio }: RadioFieldProps) {
  return (
    <FormFieldRow wrap title={title}>
      <Radio {...radio} />
    </FormFieldRow>
  );
}
