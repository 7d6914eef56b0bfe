/*
 * Connects form controls to a MobX store by way of getter functions. Each component is an observer
 * and calls its getters while it renders, so a change of what they read redraws the field without
 * its parent having to render. Edits leave through `onChange`, and the shown value moves once the
 * store has taken them. The components keep no state of their own.
 */
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

import { IndentationContainer } from '../../blocks/IndentationContainer/IndentationContainer';
import { CheckboxField } from '../../controls/FormFieldRow/CheckboxField';
import { Select } from '../../controls/Select/Select';
import { SelectOption } from '../../controls/Select/SelectOption';
import { ToggleSwitch } from '../../controls/ToggleSwitch/ToggleSwitch';
import { Field, type FieldProps } from '../Field/Field';
import { FieldBox } from '../FieldBox/FieldBox';

/** How a field reads and writes its value in a store, whose changes it follows. */
export type FieldBinding<Value = string, FieldError = string> = {
  getValue: () => Value;
  onChange: (value: Value) => void;
  /**
   * Supplies the error behind the helper text, but doesn't mark the field as invalid.
   */
  getError: () => FieldError | undefined;
  /**
   * Marks the field as invalid. Field draws its helper line only then, so an error from `getError`
   * stays unseen while this is true and the field's own check passes.
   */
  hasValid: () => boolean;
  /**
   * Without it the field is enabled.
   */
  hasDisabled?: () => boolean;
  /**
   * Called only when `getError` returned something other than null or undefined.
   */
  getFieldErrorText: (error: FieldError) => ReactNode;
};

export type BoundTextFieldProps<FieldError = string> = FieldBinding<string, FieldError> &
  Pick<FieldProps, 'label' | 'title' | 'placeholder' | 'maxLength' | 'button' | 'type' | 'refProp'> & {
    isRequired?: boolean;
    /**
     * True unless given: an error waits until the field was left once.
     */
    isShowErrorsOnlyAfterBlur?: boolean;
    /**
     * False unless given; Field receives the opposite as `withoutLine`.
     */
    isUnderline?: boolean;
  };

export type BoundToggleSwitchProps = Pick<FieldBinding<boolean>, 'getValue' | 'onChange' | 'hasDisabled'> & {
  label?: ReactNode;
  /** Says why it is disabled. */
  disabledTitle?: string;
};

export type BoundCheckboxProps = BoundToggleSwitchProps;

/**
 * The value is the `id` of an option, and `name` is what people see. Ids must differ, as they also
 * serve as React keys.
 */
export type BoundSelectProps = Pick<FieldBinding, 'getValue' | 'onChange'> & {
  label?: string;
  options: readonly { id: string; name: string }[];
};

export const BoundTextField = observer(function BoundTextField<FieldError>({
  getValue,
  getError,
  hasValid,
  hasDisabled,
  getFieldErrorText,
  isRequired,
  isShowErrorsOnlyAfterBlur = true,
  isUnderline = false,
  ...field
}: BoundTextFieldProps<FieldError>) {
  const error = getError();
  // Compared with null, so an error code such as 0 or '' still counts as an error.
  const hasError = error != null;
  return (
    <Field
      {...field}
      value={getValue()}
      disabled={hasDisabled?.()}
      invalid={!hasValid()}
      helperText={hasError ? getFieldErrorText(error) : undefined}
      persistentHelperText={hasError}
      validationMsgHelperText={hasError}
      showErrorsOnlyAfterBlur={isShowErrorsOnlyAfterBlur}
      required={isRequired}
      withoutLine={!isUnderline}
    />
  );
});

export const BoundToggleSwitch = observer(function BoundToggleSwitch({
  getValue,
  onChange,
  hasDisabled,
  label,
  disabledTitle,
}: BoundToggleSwitchProps) {
  // Also decides about the title: `disabledTitle` is passed on only while the switch is disabled.
  const disabled = hasDisabled?.() === true;
  return (
    <IndentationContainer top={false} left={false} right={false} bottomSize="small">
      <FieldBox>
        <ToggleSwitch
          checked={getValue()}
          disabled={disabled}
          label={label}
          title={disabled ? disabledTitle : undefined}
          onChange={onChange}
        />
      </FieldBox>
    </IndentationContainer>
  );
});

export const BoundCheckbox = observer(function BoundCheckbox({
  getValue,
  onChange,
  hasDisabled,
  label,
  disabledTitle,
}: BoundCheckboxProps) {
  const disabled = hasDisabled?.() === true;
  return (
    <CheckboxField
      type="reversed"
      checked={getValue()}
      disabled={disabled}
      label={label}
      title={disabled ? disabledTitle : undefined}
      onChange={onChange}
    />
  );
});

export const BoundSelect = observer(function BoundSelect({ getValue, onChange, label, options }: BoundSelectProps) {
  return (
    <IndentationContainer right={false} bottom={false} left={false}>
      <Select label={label} value={getValue()} onChange={onChange}>
        {options.map(({ id, name }) => (
          <SelectOption key={id} value={id}>
            {name}
          </SelectOption>
        ))}
      </Select>
    </IndentationContainer>
  );
});
