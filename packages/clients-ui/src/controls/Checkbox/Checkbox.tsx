/*
 * Draws a label and a native checkbox with a drawn tick beside it, and reports a change as a
 * boolean. It keeps no checked state of its own: the owner has to pass the new value back, or the
 * box returns to its old one. One id ties the label to the input, and one set of modifiers goes to
 * both the label and the box.
 */
import './Checkbox.css';

import { resolveEventHandler, resolveGetBemMods } from '@pelora/utils';
import { type ChangeEvent, type ReactNode, useId } from 'react';

import { createBlock } from '../../className';
import { hasContent } from '../../content';

export type CheckboxProps = {
  checked?: boolean;
  onChange?: (checked: boolean) => void;
  label?: ReactNode;
  /** What screen readers say when there is no label. */
  title?: string;
  name?: string;
  /**
   * Must be unique in the page, as the label finds its input by it.
   */
  id?: string;
  disabled?: boolean;
  size?: 'normal' | 'compact';
  alignment?: 'center' | 'right';
};

const block = createBlock('checkbox');
const getModifiers = resolveGetBemMods<CheckboxProps>({ settings: ['disabled'], values: ['alignment', 'size'] });
/**
 * Turns the change event into the boolean that the owner's onChange expects.
 */
const onChecked = resolveEventHandler((event: ChangeEvent<HTMLInputElement>) => event.currentTarget.checked);

/** A label and a box, side by side without a common element: whoever holds them lays them out. */
export function Checkbox({
  checked = false,
  onChange,
  label,
  title,
  name,
  id,
  disabled = false,
  size = 'normal',
  alignment = 'center',
}: CheckboxProps) {
  // Called even when an id is given, since hooks must run in the same order on each render.
  const ownId = useId();
  const controlId = id ?? ownId;
  const modifiers = getModifiers({ disabled, alignment, size });
  return (
    <>
      {hasContent(label) && (
        <label className={block.element('label', modifiers)} htmlFor={controlId}>
          {label}
        </label>
      )}
      <div className={block(modifiers)}>
        <input
          type="checkbox"
          className={block.element('native-control')}
          id={controlId}
          name={name}
          aria-label={hasContent(label) ? undefined : title}
          checked={checked}
          disabled={disabled}
          onChange={onChecked(onChange)}
        />
        <div className={block.element('background')}>
          <svg className={block.element('checkmark')} viewBox="0 0 24 24">
            <path
              className={block.element('checkmark-path')}
              d="M1.73,12.91 8.1,19.28 22.79,4.59"
              fill="none"
              stroke="currentColor"
            />
          </svg>
        </div>
      </div>
    </>
  );
}
