/*
 * Draws one text input from the getters of a form field and sends what is typed back through
 * onChange. The getters are read while rendering, so the observer draws again when the observable
 * state behind them changes. Two effects move the focus through a shared ref.
 */
import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';

import { Field, useFormatMessage } from '@pelora/clients-ui';
import type { MessageDescriptor } from '@pelora/translations';

export type ProfileTextFieldProps = {
  field: {
    getValue(): string;
    onChange: (value: string) => void;
    getError(): MessageDescriptor | undefined;
    hasValid(): boolean;
    hasDisabled(): boolean;
    hasServerError(): boolean;
  };
  label: MessageDescriptor;
  placeholder?: MessageDescriptor;
  type?: 'password';
  isFocusedAtFirst?: boolean;
};

/** A required field. What the server objects to shows at once and takes the focus; other errors wait until it is left. */
export const ProfileTextField = observer(function ProfileTextField({
  field,
  label,
  placeholder,
  type,
  isFocusedAtFirst = false,
}: ProfileTextFieldProps) {
  const formatMessage = useFormatMessage();
  const inputRef = useRef<HTMLInputElement>(null);
  const error = field.getError();
  const hasServerError = field.hasServerError();
  useEffect(() => {
    if (isFocusedAtFirst) inputRef.current?.focus();
  }, [isFocusedAtFirst]);
  // The effect follows the flag and not the message. A server error that replaces another without
  // a reset in between leaves the flag true, so the focus is not taken a second time.
  useEffect(() => {
    if (hasServerError) inputRef.current?.focus();
  }, [hasServerError]);

  return (
    <Field
      required
      persistentHelperText
      validationMsgHelperText
      refProp={inputRef}
      type={type}
      label={formatMessage(label)}
      placeholder={placeholder && formatMessage(placeholder)}
      value={field.getValue()}
      disabled={field.hasDisabled()}
      invalid={!field.hasValid()}
      helperText={error && formatMessage(error)}
      showErrorsOnlyAfterBlur={!hasServerError}
      onChange={field.onChange}
    />
  );
});
