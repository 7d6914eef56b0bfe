/*
 * Draws a switch as a label around a native checkbox, so a click on the text toggles it too. The
 * caller owns the value: a click only reports the wanted one, and the switch moves once `checked`
 * changes.
 */
import './ToggleSwitch.css';

import { resolveEventHandler, resolveGetBemMods } from '@pelora/utils';
import type { ChangeEvent, ReactNode } from 'react';

import { createBlock } from '../../className';

export type ToggleSwitchProps = {
  /** Also the id of its checkbox. */
  name?: string;
  label?: ReactNode;
  title?: string;
  checked?: boolean;
  disabled?: boolean;
  onChange: (checked: boolean) => void;
};

const block = createBlock('toggle-switch');
const getModifiers = resolveGetBemMods<ToggleSwitchProps>({ settings: ['checked', 'disabled'] });
/**
 * Turns a callback that takes a boolean into a handler for the input's change event.
 */
const onChecked = resolveEventHandler((event: ChangeEvent<HTMLInputElement>) => event.currentTarget.checked);

/**
 * The default for `checked` keeps the input controlled from the first render; with undefined React
 * would let the browser hold the state.
 */
export function ToggleSwitch({ name, label, title, checked = false, disabled, onChange }: ToggleSwitchProps) {
  return (
    <label className={block(getModifiers({ checked, disabled }))} title={title}>
      <span className={block.element('label')}>{label}</span>
      <input
        type="checkbox"
        className={block.element('input')}
        id={name}
        name={name}
        checked={checked}
        disabled={disabled}
        onChange={onChecked(onChange)}
      />
      <span className={block.element('checkbox')} />
    </label>
  );
}
