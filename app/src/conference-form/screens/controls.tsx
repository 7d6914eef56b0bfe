/*
 * Draws the form's inputs as thin bindings between a `BoundField` and the widgets of the UI
 * library. The text and flag controls are observers: they read value, error and disabled state
 * through the field's getters, so a change in the store redraws the control that read it. What the
 * user enters goes back through `onChange`. `Group` and `Choice` observe nothing and draw what
 * they are given, so the component that calls `choose` must itself be an observer.
 */
import {
  BoundTextField,
  type BoundTextFieldProps,
  CheckboxField,
  Radio,
  ToggleSwitch,
  useFormatMessage,
} from '@pelora/clients-ui';
import { type MessageDescriptor, messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useRef } from 'react';

import { useMessages } from '../../shared';
import { type ConferenceFormError, ConferenceFormErrors, formatConferenceFormError } from '../fields/errors';
import type { BoundField } from './presenters';

export function Group({ title, children }: { title: MessageDescriptor; children: ReactNode }) {
  const formatMessage = useFormatMessage();
  return (
    <fieldset className="form-group">
      <legend className="form-group__title">{formatMessage(title)}</legend>
      <div className="form-group__content">{children}</div>
    </fieldset>
  );
}

type TextInputProps = Pick<BoundTextFieldProps, 'label' | 'maxLength' | 'button' | 'isRequired'> & {
  field: BoundField<string>;
};

/** What the server objects to shows at once and takes the focus; other errors wait until the field is left. */
export const TextInput = observer(function TextInput({ field, ...look }: TextInputProps) {
  // Taken off the field and handed on uncalled, so these functions must work without `field` as
  // their `this`.
  const { getValue, onChange, getError, hasValid, hasDisabled } = field;
  const formatMessage = useFormatMessage();
  const formatPageMessage = useMessages();
  const inputRef = useRef<HTMLInputElement>(null);
  // Called during the drawing, so that the observer is drawn again when the server's objection
  // comes or goes.
  const hasServerError = field.hasServerError();
  // Runs after mounting and when the flag flips. A second objection while the flag is still true
  // does not move the focus again.
  useEffect(() => {
    if (hasServerError) inputRef.current?.focus();
  }, [hasServerError]);
  const getFieldErrorText = (error: ConferenceFormError) =>
    error.type === ConferenceFormErrors.PIN_IS_NOT_CORRECT
      ? formatPageMessage(messagesDescriptors.pinIsNotCorrect)
      : formatConferenceFormError(error, formatMessage);
  return (
    <BoundTextField
      {...look}
      {...{ getValue, onChange, getError, hasValid, hasDisabled, getFieldErrorText }}
      isUnderline
      isShowErrorsOnlyAfterBlur={!hasServerError}
      refProp={inputRef}
    />
  );
});

type FlagProps = {
  field: BoundField<boolean>;
  label: MessageDescriptor;
  /** Says why it is disabled. */
  disabledTitle?: MessageDescriptor;
};

/**
 * Call this at module level, as below. A component made during a drawing would be a new type each
 * time, and React would mount it afresh.
 */
const createFlagControl = (Control: typeof ToggleSwitch | typeof CheckboxField) =>
  observer(function FlagControl({ field, label, disabledTitle }: FlagProps) {
    const formatMessage = useFormatMessage();
    const disabled = field.hasDisabled();
    return (
      <div title={disabled && disabledTitle ? formatMessage(disabledTitle) : undefined}>
        <Control
          checked={field.getValue()}
          disabled={disabled}
          label={formatMessage(label)}
          onChange={field.onChange}
        />
      </div>
    );
  });

export const Toggle = createFlagControl(ToggleSwitch);
export const Tick = createFlagControl(CheckboxField);

export type ChoiceProps = {
  isChosen: boolean;
  onChoose: () => void;
  /** Shared by the choices of one field. */
  name: string;
  label: string;
  description?: string;
  /** A field that stands in the label's place, and says the same. */
  children?: ReactNode;
};

/** Binds a `Choice` to one value of a field. For an observer's drawing. */
export const choose = <Value,>(field: BoundField<Value>, value: NoInfer<Value>) => ({
  isChosen: field.getValue() === value,
  onChoose: () => field.onChange(value),
});

/**
 * `name`, `label` and `description` reach the `Radio` through the rest. `children` stand beside
 * the radio and do not replace its label, which therefore stays required.
 */
export function Choice({ isChosen, onChoose, children, ...radio }: ChoiceProps) {
  return (
    <div className={children ? 'form-choice form-choice--with-field' : 'form-choice'}>
      <Radio {...radio} checked={isChosen} onChange={onChoose} />
      {children}
    </div>
  );
}
