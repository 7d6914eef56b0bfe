/*
 * Renders a picture with a name below it as one choice of a radio group, and a scrolling area to
 * hold such cards. The native input carries the choice and reports it to the owner, whose
 * `checked` then sets the look of both the card and its label. Cards with the same `name` form one
 * group.
 */
import './RadioCard.css';

import { resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, type Ref, useId } from 'react';

import { ScrollContent } from '../../blocks/ScrollContent/ScrollContent';
import { createBlock } from '../../className';
import { Label } from '../Label/Label';
import { RadioInput } from '../Radio/RadioInput';

export type RadioCardProps = {
  /** The picture. */
  children?: ReactNode;
  label?: string;
  title?: string;
  /** Shared by those of which one can be chosen. */
  name?: string;
  checked?: boolean;
  disabled?: boolean;
  onChange?: (checked: boolean) => void;
  /**
   * Goes to the outer element of the card, not to its input.
   */
  ref?: Ref<HTMLDivElement>;
};

const block = createBlock('radio-card');
const getModifiers = resolveGetBemMods<RadioCardProps>({ settings: ['disabled', 'checked'] });

/** A picture with its name, to choose one of several. */
export function RadioCard({
  children,
  label,
  title = '',
  name = '',
  checked = false,
  disabled = false,
  onChange,
  ref,
}: RadioCardProps) {
  // `RadioImage` uses the same prefix; it is `useId` that keeps the ids apart.
  const id = `radio-image-${useId()}`;
  const modifiers = getModifiers({ disabled, checked });
  // A visible label names the input through `htmlFor`. Without one the title does so as
  // `aria-label`, and with neither the attribute is left out instead of being empty.
  return (
    <div className={block(modifiers)} title={title} ref={ref}>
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
      {label && (
        <div className={block.element('label')}>
          <Label nowrap lineClamp={2} className={block.element('label', modifiers)} htmlFor={id}>
            {label}
          </Label>
        </div>
      )}
    </div>
  );
}

export function RadioCardScrollContent({ children }: { children?: ReactNode }) {
  return (
    <div className="radio-card-scroll-content">
      <ScrollContent>{children}</ScrollContent>
    </div>
  );
}
