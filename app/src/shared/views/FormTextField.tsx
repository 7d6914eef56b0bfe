/*
 * Connects a form field to the visual text field: value, error and validity are read from it
 * during render, and input is written back through `setValue`. Being an observer, it redraws when
 * observables behind those getters change.
 */
import { Field, type FieldProps } from '@pelora/clients-ui';
import type { FormField } from '@pelora/framework';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../messages/MessagesProvider';

export type FormTextFieldProps = Pick<
  FieldProps,
  'label' | 'type' | 'testid' | 'testidHelper' | 'onBlur' | 'refProp'
> & {
  field: Pick<FormField<string | undefined, string>, 'getValue' | 'getError' | 'hasValid' | 'setValue'>;
  isRequired?: boolean;
  isWithoutLine?: boolean;
  isShowErrorsOnlyAfterBlur?: boolean;
};

/** A field of a form whose errors are the ids of texts. */
export const FormTextField = observer(function FormTextField({
  field,
  isRequired,
  isWithoutLine,
  isShowErrorsOnlyAfterBlur,
  ...props
}: FormTextFieldProps) {
  const formatMessage = useMessages();
  // Error and validity are read separately. A field can thus be marked invalid without a helper
  // text, when it reports no error id.
  const error = field.getError();
  // One flag drives the marking and both helper text modes, so these change together.
  const invalid = !field.hasValid();
  return (
    <Field
      {...props}
      value={field.getValue()}
      helperText={error ? formatMessage({ id: error }) : undefined}
      invalid={invalid}
      persistentHelperText={invalid}
      validationMsgHelperText={invalid}
      required={isRequired}
      withoutLine={isWithoutLine}
      showErrorsOnlyAfterBlur={isShowErrorsOnlyAfterBlur}
      onChange={(value) => field.setValue(value)}
    />
  );
});
