/*
 * Draws a one-line input between two slots, with an optional helper text below. The text belongs
 * to the owner: `value` and `onChange` pass through `useComposedText`, and what it returns is
 * spread onto the input. The only state here is the id that ties the helper text to the input.
 */
import './FilterField.css';

import { resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, type Ref, useId } from 'react';

import { createBlock } from '../../className';
import { useComposedText } from '../useComposedText';

export type FilterFieldBaseProps = {
  value?: string;
  /**
   * Also the accessible name of the input, which has no label element.
   */
  placeholder?: string;
  maxLength?: number;
  disabled?: boolean;
  /**
   * An empty text draws no helper line.
   */
  helperText?: string;
  leftSlot?: ReactNode;
  rightSlot?: ReactNode;
  /**
   * Only sets a modifier on the block. The right slot is in the document either way, so hiding it
   * is up to the stylesheet.
   */
  showRightSlot?: boolean;
  /** For a right slot that can't take the focus itself. */
  iconRightTabindex?: number;
  /** Receives the input element. */
  forwardedRef?: Ref<HTMLInputElement>;
  onChange?: (text: string) => void;
  /**
   * Called without the event, as is `onBlur`.
   */
  onFocus?: () => void;
  onBlur?: () => void;
};

const block = createBlock('filter-field-base');
const getModifiers = resolveGetBemMods<{ disabled: boolean; showIcon: boolean }>({
  settings: ['disabled', 'showIcon'],
});

/** One line of text between two slots. */
export function FilterFieldBase({
  value = '',
  placeholder,
  maxLength,
  disabled = false,
  helperText,
  leftSlot,
  rightSlot,
  showRightSlot = false,
  iconRightTabindex,
  forwardedRef,
  onChange,
  onFocus,
  onBlur,
}: FilterFieldBaseProps) {
  // The input refers to this id only while the helper text is drawn, so it never points at a
  // missing element.
  const helperId = useId();
  const text = useComposedText(value, onChange);
  return (
    <>
      <div className={block(getModifiers({ disabled, showIcon: showRightSlot }))}>
        <div className={block.element('icon-left')}>{leftSlot}</div>
        <input
          ref={forwardedRef}
          className={block.element('input')}
          autoComplete="off"
          {...text}
          placeholder={placeholder}
          maxLength={maxLength}
          disabled={disabled}
          aria-label={placeholder}
          aria-describedby={helperText ? helperId : undefined}
          onFocus={() => onFocus?.()}
          onBlur={() => onBlur?.()}
        />
        <div className={block.element('icon-right')} tabIndex={iconRightTabindex}>
          {rightSlot}
        </div>
      </div>
      {helperText && (
        <div className={block.element('helper-line')} id={helperId}>
          <FilterFieldHelperText>{helperText}</FilterFieldHelperText>
        </div>
      )}
    </>
  );
}

/**
 * Uses the block of the field, so its look comes from the same stylesheet wherever it is placed.
 */
export function FilterFieldHelperText({ children }: { children?: ReactNode }) {
  return <div className={block.element('helper-text')}>{children}</div>;
}
