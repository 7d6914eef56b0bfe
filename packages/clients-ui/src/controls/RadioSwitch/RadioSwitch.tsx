/*
 * Renders a boolean as two native radios, the off position first, each inside its own label. Both
 * derive from the one `checked` of the owner, so exactly one is marked at a time.
 */
import './RadioSwitch.css';

import { noop, resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, useId } from 'react';

import { createBlock } from '../../className';
import { RadioInput } from '../Radio/RadioInput';

export type RadioSwitchProps = {
  checked?: boolean;
  disabled?: boolean;
  labelOn?: ReactNode;
  labelOff?: ReactNode;
  onChange?: (checked: boolean) => void;
};

const block = createBlock('radio-switch');
const getModifiers = resolveGetBemMods<RadioSwitchProps>({ settings: ['checked', 'disabled'] });

/** A switch whose two positions have names. */
export function RadioSwitch({
  checked = false,
  disabled = false,
  labelOn,
  labelOff,
  onChange = noop,
}: RadioSwitchProps) {
  // The shared name makes the two radios one group, and being generated it keeps several switches
  // on a page from unchecking each other.
  const name = useId();
  const input = { className: block.element('input'), name, disabled };
  // Only the radio that becomes chosen reports, and with true. The off radio therefore negates it:
  // choosing off calls `onChange(false)`, choosing on calls `onChange(true)`.
  return (
    <div className={block(getModifiers({ checked, disabled }))}>
      <div className={block.element('item')}>
        <label className={block.element('label', { off: true })}>
          <RadioInput {...input} checked={!checked} onChange={(isOff) => onChange(!isOff)} />
          <span className={block.element(['label', 'text'])}>{labelOff}</span>
        </label>
      </div>
      <div className={block.element('item')}>
        <label className={block.element('label', { on: true })}>
          <RadioInput {...input} checked={checked} onChange={onChange} />
          <span className={block.element(['label', 'text'])}>{labelOn}</span>
          <span className={block.element('marker')} aria-hidden />
        </label>
      </div>
    </div>
  );
}
