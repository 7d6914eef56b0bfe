/*
 * Renders a wide button with an icon and a text, and a second line where there is one. Disabled
 * and readonly both make it inert, but they differ in looks. The component handles the click
 * itself, to settle where the focus goes afterwards.
 */
import './ButtonInfo.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { MouseEvent, ReactNode } from 'react';

import { createBlock } from '../../className';
import { isByMouse } from '../../clicks';
import { hasContent } from '../../content';
import { Icon } from '../../icons/Icon/Icon';

export type ButtonInfoProps = {
  children?: ReactNode;
  secondaryText?: ReactNode;
  icon?: string;
  colorIcon?: 'primary' | 'gray';
  backgroundColor?: 'dark';
  disabled?: boolean;
  /** Shows its texts like an ordinary button, but can't be pressed. */
  readonly?: boolean;
  testid?: string;
  onClick?: () => void;
};

const block = createBlock('button-info');
const getModifiers = resolveGetBemMods<ButtonInfoProps>({
  settings: ['readonly', 'disabled'],
  values: ['backgroundColor', 'colorIcon'],
});

/** A wide button with one or two lines of text. */
export function ButtonInfo({
  children,
  secondaryText,
  icon,
  colorIcon = 'primary',
  backgroundColor = 'dark',
  disabled = false,
  readonly = false,
  testid,
  onClick,
}: ButtonInfoProps) {
  // Inert is expressed by `aria-disabled`, not by the native attribute, so the button can still
  // take the focus and be read out. The browser therefore still sends clicks, and the handler has
  // to be left off.
  const isInert = disabled || readonly;
  // The owner's callback runs first and receives no event.
  const click = ({ currentTarget, nativeEvent }: MouseEvent<HTMLButtonElement>) => {
    onClick?.();
    // Pressed by a key, it keeps the focus: a dialog that it opens gives that back.
    if (isByMouse(nativeEvent)) currentTarget.blur();
  };
  // A readonly button has no ripple, while a disabled one keeps it. Without a second line the
  // children stand directly in the text element.
  return (
    <button
      type="button"
      className={block(getModifiers({ readonly, disabled, backgroundColor, colorIcon }))}
      aria-disabled={isInert}
      data-testid={testid}
      onClick={isInert ? undefined : click}
    >
      {!readonly && <span className={block.element('ripple')} />}
      {icon && (
        <span className={block.element('icon')}>
          <Icon icon={icon} />
        </span>
      )}
      <span className={block.element('text')}>
        {hasContent(secondaryText) ? (
          <>
            <span className={block.element('primary-text')}>{children}</span>
            <span className={block.element('secondary-text')}>{secondaryText}</span>
          </>
        ) : (
          children
        )}
      </span>
    </button>
  );
}
