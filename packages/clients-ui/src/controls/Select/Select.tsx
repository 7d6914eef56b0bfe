/*
 * Dresses a native select with a floating label, an arrow and an underline. The value passes
 * straight through to `NativeSelect`, and a choice comes back as a plain string through
 * `onChange`; the owner must return it as `value` for it to stay. The only state kept here is the
 * focus, which serves the styling.
 */
import './Select.css';

import { resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, useId, useState } from 'react';

import { createBlock } from '../../className';
import { FieldUnderline } from '../../fields/Field/FieldUnderline';
import { FloatingLabel } from '../../fields/Field/FloatingLabel';
import { NativeSelect } from './NativeSelect';

export type SelectProps = {
  label?: string;
  /** What screen readers call a select without a label. */
  title?: string;
  /**
   * A value that matches no option shows none as chosen. Left undefined, it is not applied at all,
   * and the browser's own selection stands.
   */
  value?: string;
  disabled?: boolean;
  /** For a select that stands among other things, not in a form. */
  withoutLine?: boolean;
  onChange?: (value: string) => void;
  /** Each a `SelectOption`. */
  children?: ReactNode;
};

const block = createBlock('select');
/**
 * `focused` is added to the type because it comes from state and is not a prop.
 */
const getModifiers = resolveGetBemMods<SelectProps & { focused: boolean }>({
  settings: ['disabled', 'focused', 'withoutLine'],
});

export function Select({
  label,
  title,
  value,
  disabled = false,
  withoutLine = false,
  onChange,
  children,
}: SelectProps) {
  // Handed to both the floating label and the native control, so the two must keep using the same
  // one.
  const id = useId();
  const [focused, setFocused] = useState(false);
  // `title` is on the outer element in either case, but becomes the `aria-label` only without a
  // label, so that it does not override the visible name. Both arrow shapes are always in the
  // markup, told apart by their class names.
  return (
    <div className={block(getModifiers({ disabled, focused, withoutLine }))} title={title}>
      <div className={block.element('anchor')}>
        {label && (
          <FloatingLabel floatAbove id={id}>
            {label}
          </FloatingLabel>
        )}
        <div className={block.element('selected-text-container')}>
          <div className={block.element('selected-text')}>
            <NativeSelect
              className={block.element('native-control')}
              id={id}
              value={value}
              disabled={disabled}
              aria-label={label ? undefined : title}
              onChange={onChange}
              onFocus={() => setFocused(true)}
              onBlur={() => setFocused(false)}
            >
              {children}
            </NativeSelect>
          </div>
        </div>
        <div className={block.element('dropdown-icon')}>
          <svg className={block.element('dropdown-icon-graphic')} viewBox="7 10 10 5" aria-hidden>
            <polygon
              className={block.element('dropdown-icon-inactive')}
              stroke="none"
              fillRule="evenodd"
              points="7 10 12 15 17 10"
            />
            <polygon
              className={block.element('dropdown-icon-active')}
              stroke="none"
              fillRule="evenodd"
              points="7 15 12 10 17 15"
            />
          </svg>
        </div>
        <FieldUnderline disabled={disabled} />
      </div>
    </div>
  );
}
