/*
 * Renders a picture as one choice of a radio group, inside a block-level form row that carries the
 * title. The native input reports the choice to the owner, who answers with `checked`. Border,
 * action buttons and label are laid out as siblings of the picture, the last two only when given.
 */
import './RadioImage.css';

import { resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, useId } from 'react';

import { createBlock } from '../../className';
import { FormFieldRow } from '../FormFieldRow/FormFieldRow';
import { Label } from '../Label/Label';
import { RadioInput } from '../Radio/RadioInput';

export type RadioImageProps = {
  /** The picture. */
  children?: ReactNode;
  label?: string;
  /** Buttons that lie on the picture. */
  actions?: ReactNode;
  title?: string;
  /** Shared by those of which one can be chosen. */
  name?: string;
  /** Keeps some height while there is no picture yet. */
  isMinHeight?: boolean;
  checked?: boolean;
  disabled?: boolean;
  onChange?: (checked: boolean) => void;
};

const block = createBlock('radio-image');
/**
 * `checked` is not among the modifiers, so the chosen state reaches the page only through the
 * input itself.
 */
const getModifiers = resolveGetBemMods<RadioImageProps>({ settings: ['disabled', 'isMinHeight'] });

/** A picture to choose out of several. */
export function RadioImage({
  children,
  label,
  actions,
  title = '',
  name = '',
  isMinHeight = true,
  checked = false,
  disabled = false,
  onChange,
}: RadioImageProps) {
  // Links the label to the input, and is unique even where two pictures share a title.
  const id = `radio-image-${useId()}`;
  const modifiers = getModifiers({ disabled, isMinHeight });
  // The input is named by the visible label if there is one, otherwise by the title: "Lake"
  // without a label gives `aria-label` "Lake". The actions lie outside the label element, so
  // pressing one is not forwarded to the input as a press of the label would be.
  return (
    <FormFieldRow displayBlock title={title}>
      <div className={block(modifiers)}>
        <RadioInput
          className={block.element('native-control')}
          id={id}
          name={name}
          checked={checked}
          disabled={disabled}
          aria-label={label ? undefined : title || undefined}
          onChange={onChange}
        />
        <div className={block.element('image')}>{children}</div>
        <div className={block.element(['image', 'border'])} />
        {actions && <div className={block.element('actions')}>{actions}</div>}
        {label && (
          <div className={block.element('label')}>
            <Label nowrap lineClamp={2} className={block.element('label', modifiers)} htmlFor={id}>
              {label}
            </Label>
          </div>
        )}
      </div>
    </FormFieldRow>
  );
}
