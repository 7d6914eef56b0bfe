/*
 * Draws a text field with its label, outline, icons and error line, and decides when it counts as
 * invalid. The value belongs to the owner: typing goes out through `onChange` and comes back as
 * `value`. The field itself remembers the focus, whether it was ever left, and the outcome of the
 * browser's validity check. These are combined with the owner's `invalid` into one flag, which
 * drives the class names, the ARIA attributes, and the choice between label and helper text.
 */
import './Field.css';

import { isValidString, noop, resolveGetBemMods } from '@pelora/utils';
import { memo, type ReactNode, type Ref, useRef, useState } from 'react';

import { createBlock } from '../../className';
import { useUpdateEffect } from '../../helpers/state';
import { resolvePaste } from '../pasting';
import { useComposedText } from '../useComposedText';
import { FieldHelperText } from './FieldHelperText';
import { FieldInput, type FieldInputAttributes } from './FieldInput';
import { FieldUnderline } from './FieldUnderline';
import { FloatingLabel } from './FloatingLabel';
import { Outline } from './Outline';

// The browser drops a pattern with a bare hyphen in a class.
/** Seven to thirteen digits, with hyphens, spaces and dots between them. */
export const FIELD_TEL_PATTERN = String.raw`(\+?\d[\- .]*){7,13}`;
export const FIELD_EMAIL_PATTERN = String.raw`[A-Za-z0-9._%+\-]+@[A-Za-z0-9.\-]+\.[A-Za-z]{2,4}$`;

export type FieldProps = Pick<
  FieldInputAttributes,
  'type' | 'placeholder' | 'name' | 'min' | 'max' | 'step' | 'maxLength' | 'readOnly' | 'disabled' | 'required'
> & {
  value?: string;
  label?: string;
  id?: string;
  /** Besides, the field checks itself: by type, pattern, range, and whether it is required. */
  invalid?: boolean;
  /** Takes the place of the label while the field is invalid. */
  helperText?: ReactNode;
  persistentHelperText?: boolean;
  validationMsgHelperText?: boolean;
  /**
   * Holds back errors from the owner and from the field's own check alike, until the first blur.
   * After that they show at once, even while typing.
   */
  showErrorsOnlyAfterBlur?: boolean;
  filled?: boolean;
  fullwidth?: boolean;
  outlined?: boolean;
  rounded?: boolean;
  withoutLine?: boolean;
  background?: 'gray';
  shape?: 'square';
  icon?: ReactNode;
  /**
   * Without this `icon` isn't drawn, and a `button` displaces it in any case.
   */
  showIcon?: boolean;
  /** Puts the icon at the end. */
  trailing?: boolean;
  iconTabindex?: number;
  leftIcon?: ReactNode;
  /** Stands at the end, in the place of the icon. */
  button?: ReactNode;
  buttonTabindex?: number;
  title?: string;
  testid?: string;
  /** Of the line that tells why the field is invalid. */
  testidHelper?: string;
  /**
   * Called as a function during the render, not mounted as a component. A replacement has to hand
   * the id, ref and handlers on to an input, or the label, the check and the focus state lose
   * their hold.
   */
  renderInput?: (attributes: FieldInputAttributes) => ReactNode;
  /** Receives the input element. The field then can't check itself. */
  refProp?: Ref<HTMLInputElement>;
  onChange?: (text: string) => void;
  /** Turns pasted text into what is inserted. */
  onPaste?: (text: string) => string;
  onFocus?: () => void;
  onBlur?: () => void;
};

/**
 * The props together with the states that the field works out for its class names.
 */
type ModifierProps = FieldProps & { withTrailingIcon: boolean; noLabel: boolean; focused: boolean };

const block = createBlock('field');
const getModifiers = resolveGetBemMods<ModifierProps>({
  settings: [
    'fullwidth',
    'filled',
    'outlined',
    'disabled',
    'withTrailingIcon',
    'noLabel',
    'focused',
    'rounded',
    'invalid',
    'withoutLine',
  ],
  values: ['background', 'shape'],
});

/**
 * Shared by the fields of this module and only counted up, so generated ids don't repeat: input1,
 * input2 and so on.
 */
let createdFields = 0;

/**
 * Other types get no pattern and rely on the checks the browser has for them.
 */
function getPattern(type: string): string | undefined {
  if (type === 'tel') return FIELD_TEL_PATTERN;
  return type === 'email' ? FIELD_EMAIL_PATTERN : undefined;
}

/** The id that was given last, or one of the field's own. */
function useInputId(wantedId: string | undefined): string {
  // The initialiser takes a number even where an id is given, so that there is one to fall back
  // on.
  const [id, setId] = useState(() => `input${++createdFields}`);
  // When a field had the id 'a' and then gets none, it stays 'a'.
  if (!isValidString(wantedId) || wantedId === id) return id;
  // React lets a component set its own state while rendering and renders it again at once. The
  // comparison above then finds both ids equal, which ends the loop.
  setId(wantedId);
  return wantedId;
}

/** One line of text. It shows `value`; the owner changes that as `onChange` asks. */
export const Field = memo(function Field({
  type = 'text',
  value = '',
  label,
  placeholder,
  name,
  min,
  max,
  step,
  maxLength,
  readOnly = false,
  disabled = false,
  required = false,
  id: wantedId,
  invalid: isInvalidOutside = false,
  helperText = '',
  persistentHelperText,
  validationMsgHelperText,
  showErrorsOnlyAfterBlur = false,
  filled = true,
  fullwidth = true,
  outlined = false,
  rounded,
  withoutLine,
  background,
  shape,
  icon,
  showIcon = false,
  trailing = false,
  iconTabindex,
  leftIcon,
  button,
  buttonTabindex,
  title,
  testid,
  testidHelper,
  renderInput = FieldInput,
  refProp,
  onChange,
  onPaste,
  onFocus = noop,
  onBlur = noop,
}: FieldProps) {
  const id = useInputId(wantedId);
  const ownRef = useRef<HTMLInputElement>(null);
  const text = useComposedText(value, onChange);
  const [focused, setFocused] = useState(false);
  // Set by the first blur and never reset.
  const [wasLeft, setWasLeft] = useState(false);
  const [isInvalidInside, setIsInvalidInside] = useState(false);

  // With `refProp` the own ref stays empty, so this gives false and only the owner's `invalid`
  // counts.
  const check = () => setIsInvalidInside(ownRef.current ? !ownRef.current.checkValidity() : false);
  // Runs after the render, when the input already holds the new `value`; checked earlier, it would
  // be judged by the old one.
  useUpdateEffect(check, [required, value, helperText]);
  // Leaving a required field empty changes no value, so the loss of focus needs a check of its
  // own.
  useUpdateEffect(() => {
    if (!focused) check();
  }, [focused]);
  // A field that loses the focus by being disabled gets no event.
  useUpdateEffect(() => setFocused(!disabled && document.activeElement?.id === id), [disabled]);

  // With `showErrorsOnlyAfterBlur`, an owner's `invalid` that is true from the start has no effect
  // before `wasLeft`; without it, it counts at once.
  const invalid = (wasLeft || !showErrorsOnlyAfterBlur) && (isInvalidOutside || isInvalidInside);
  // Outside an outline the helper text takes the label's place. Where no label is drawn, its text
  // goes to `aria-label` below, so the input keeps its name.
  const isLabelPlain = Boolean(label) && !outlined && !invalid;
  // In an outline the label gives way only to the field's own check: an `invalid` set by the owner
  // shows label and helper text together.
  const isLabelInOutline = Boolean(label) && outlined && !isInvalidInside;
  // Text or focus moves the label up, out of the way of the value; the notch of the outline
  // follows the same flag.
  const floatAbove = focused || value !== '';
  const floatingLabel = (
    <FloatingLabel id={id} floatAbove={floatAbove}>
      {label}
    </FloatingLabel>
  );

  const modifiers = getModifiers({
    fullwidth,
    filled,
    outlined,
    disabled,
    withTrailingIcon: showIcon && trailing,
    noLabel: !label,
    focused,
    rounded,
    invalid,
    withoutLine,
    background,
    shape,
  });
  return (
    <div className={block(modifiers)} title={title} data-testid={testid}>
      {!outlined && filled && <div className={block.element('ripple')} />}
      {leftIcon && <div className={block.element('icon', { trailing: true })}>{leftIcon}</div>}
      {renderInput({
        id,
        type,
        placeholder,
        name,
        min,
        max,
        step,
        maxLength,
        ...text,
        readOnly,
        disabled,
        required,
        pattern: getPattern(type),
        ref: refProp ?? ownRef,
        autoComplete: 'off',
        className: block.element('input'),
        'aria-label': isLabelPlain || isLabelInOutline ? undefined : label || undefined,
        'aria-invalid': invalid || undefined,
        'aria-describedby': invalid ? `${id}-helper` : undefined,
        onPaste: onPaste && resolvePaste(onPaste),
        onFocus: () => {
          setFocused(true);
          onFocus();
        },
        // Both states change in one render. The effect on `focused` then runs the check, so a
        // fault found by leaving the field shows without further input.
        onBlur: () => {
          setWasLeft(true);
          setFocused(false);
          onBlur();
        },
      })}
      {isLabelPlain && floatingLabel}
      {invalid && (
        <div className={block.element('helper-line')} id={`${id}-helper`} data-testid={testidHelper}>
          <FieldHelperText persistent={persistentHelperText} validationMsg={validationMsgHelperText}>
            {helperText}
          </FieldHelperText>
        </div>
      )}
      <FieldUnderline disabled={disabled} />
      {isLabelInOutline && <Outline notched={floatAbove}>{floatingLabel}</Outline>}
      {outlined && !label && <Outline />}
      {!button && icon && showIcon && (
        <div className={block.element('icon', { trailing })} tabIndex={iconTabindex}>
          {icon}
        </div>
      )}
      {button && (
        <div className={block.element('button')} tabIndex={buttonTabindex}>
          {button}
        </div>
      )}
    </div>
  );
});
