/*
 * Draws a radio from a native input and styled circles, with an optional label and description
 * beside it. The chosen state belongs to the owner: `RadioInput` reports a choice through
 * `onChange`, and the circles change only when `checked` comes back changed. Generated ids tie the
 * label and the description to the input.
 */
import './Radio.css';

import { resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, useId } from 'react';

import { createBlock } from '../../className';
import { Label } from '../Label/Label';
import { RadioInput } from './RadioInput';

export type RadioProps = {
  /** Shared by those of which one can be chosen. */
  name?: string;
  checked?: boolean;
  disabled?: boolean;
  label?: ReactNode;
  /** A second, quieter line. */
  description?: ReactNode;
  onChange?: (checked: boolean) => void;
};

const block = createBlock('radio');
const getModifiers = resolveGetBemMods<RadioProps>({ settings: ['disabled', 'checked'] });

export function Radio({ name, checked = false, disabled = false, label, description, onChange }: RadioProps) {
  // Unique per instance, so that `htmlFor` of the label reaches this input and not that of another
  // radio.
  const id = `radio-${useId()}`;
  // The input refers to this id only when there is a description; otherwise `aria-describedby`
  // would point to an element that is not rendered.
  const descriptionId = `${id}-description`;
  return (
    <div className={block(getModifiers({ disabled, checked }))}>
      <RadioInput
        className={block.element('native-control')}
        id={id}
        name={name}
        checked={checked}
        disabled={disabled}
        aria-describedby={description ? descriptionId : undefined}
        onChange={onChange}
      />
      <div className={block.element('background')}>
        <div className={block.element('outer-circle')} />
        <div className={block.element('inner-circle')} />
      </div>
      {(label || description) && (
        <div className={block.element('content')}>
          {label && (
            <Label className={block.element('label')} htmlFor={id}>
              {label}
            </Label>
          )}
          {description && (
            <div className={block.element('description')} id={descriptionId}>
              {description}
            </div>
          )}
        </div>
      )}
    </div>
  );
}
