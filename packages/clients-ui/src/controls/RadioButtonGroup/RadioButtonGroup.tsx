/*
 * Renders a titled group of radio inputs that look like buttons. The group supplies only the frame
 * and its name; each item wraps its own input in a label, so a click on the text chooses it. The
 * owner decides which item is `active` and gets the id of a newly chosen one.
 */
import './RadioButtonGroup.css';

import { noop, resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, useId } from 'react';

import { createBlock } from '../../className';
import { RadioInput } from '../Radio/RadioInput';

export type RadioButtonGroupItemProps = {
  /** Both the value and the id of its input. */
  id: string;
  title?: ReactNode;
  subtitle?: ReactNode;
  active?: boolean;
  disabled?: boolean;
  /** The raw value behind a formatted title. */
  dataValue?: string;
  onChange?: (id: string) => void;
};

const block = createBlock('radio-button-group');
const item = createBlock('radio-button-group-item');
const getItemModifiers = resolveGetBemMods<RadioButtonGroupItemProps>({ settings: ['active', 'disabled'] });

/** A titled row of buttons of which one is chosen. */
export function RadioButtonGroup({ title, children }: { title?: ReactNode; children?: ReactNode }) {
  // Names the fieldset by the visible title through `aria-labelledby`, so the id must stand on
  // both.
  const titleId = useId();
  return (
    <div className={block()}>
      <div className={block.element('title')} id={titleId}>
        {title}
      </div>
      <fieldset className={block.element('container')} aria-labelledby={titleId}>
        {children}
      </fieldset>
    </div>
  );
}

/**
 * The boolean of `RadioInput` is dropped, because a radio reports a change only when it becomes
 * checked; the id says which one it was. Clicking the active item reports nothing. As `id` is also
 * the DOM id that `htmlFor` looks up, it must be unique in the page.
 */
export function RadioButtonGroupItem({
  id,
  title,
  subtitle,
  active = false,
  disabled = false,
  dataValue,
  onChange = noop,
}: RadioButtonGroupItemProps) {
  return (
    <label className={item(getItemModifiers({ active, disabled }))} htmlFor={id} data-value={dataValue}>
      <span className={item.element('title')}>
        {title} {subtitle && <span className={item.element('subtitle')}>{subtitle}</span>}
      </span>
      <RadioInput
        id={id}
        value={id}
        name="resolution"
        checked={active}
        disabled={disabled}
        onChange={() => onChange(id)}
      />
    </label>
  );
}
