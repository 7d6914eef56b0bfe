/*
 * Puts a `Checkbox` into a form row of the same size. `title` is taken out of the rest, so it is
 * passed on explicitly to both.
 */
import { Checkbox, type CheckboxProps } from '../Checkbox/Checkbox';
import { FormFieldRow, type FormFieldRowProps } from './FormFieldRow';

export type CheckboxFieldProps = CheckboxProps & Pick<FormFieldRowProps, 'title' | 'type'>;

export function CheckboxField({ title, type, ...checkbox }: CheckboxFieldProps) {
  return (
    <FormFieldRow title={title} type={type} size={checkbox.size}>
      <Checkbox {...checkbox} title={title} />
    </FormFieldRow>
  );
}
