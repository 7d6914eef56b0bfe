/*
 * Renders the general button of this library: an optional icon, a label, a second line, a progress
 * indicator and a tooltip, all inside one native button. Looks are chosen through class modifiers,
 * and the component keeps no state, so the owner decides about each of them.
 */
import './Button.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { MouseEventHandler, ReactNode } from 'react';

import { createBlock } from '../../className';
import { blurUnlessByKey } from '../../clicks';
import { hasContent } from '../../content';
import { Icon } from '../../icons/Icon/Icon';
import { Tooltip } from '../Tooltip/Tooltip';

export type ButtonProps = {
  children?: ReactNode;
  /** A second, quieter line. */
  secondaryText?: ReactNode;
  icon?: string;
  /**
   * Has no default, and neither has `size`: left out, the button keeps its base look.
   */
  color?: 'blue' | 'red' | 'gray' | 'dark-gray' | 'light';
  size?: 'smallest' | 'small' | 'medium' | 'big' | 'wide';
  /** The one thing to do on a screen. */
  raised?: boolean;
  outlined?: boolean;
  unelevated?: boolean;
  rounded?: boolean;
  active?: boolean;
  tooltip?: ReactNode;
  /**
   * Falls back to "left", and goes into the class name even when there is no tooltip.
   */
  positionTooltip?: 'left' | 'top';
  title?: string;
  disabled?: boolean;
  /** Gives up the focus as soon as a mouse gives it to it. */
  isUnfocused?: boolean;
  /** A progress indicator. */
  loader?: ReactNode;
  testid?: string;
  onClick?: MouseEventHandler<HTMLButtonElement>;
  onMouseDown?: MouseEventHandler<HTMLButtonElement>;
};

const block = createBlock('button');
/**
 * `icon` is listed with the settings although it holds a name: the name itself is used only for
 * the `Icon` element.
 */
const getModifiers = resolveGetBemMods<ButtonProps>({
  settings: ['raised', 'rounded', 'unelevated', 'outlined', 'active', 'icon'],
  values: ['color', 'size', 'positionTooltip'],
});

export function Button({
  children,
  secondaryText,
  icon,
  color,
  size,
  raised,
  outlined,
  unelevated,
  rounded,
  active,
  tooltip,
  positionTooltip = 'left',
  title,
  disabled,
  isUnfocused = false,
  loader,
  testid,
  onClick,
  onMouseDown,
}: ButtonProps) {
  // The type keeps a press from submitting a surrounding form. A `loader` doesn't lock the button,
  // so an owner that wants this passes `disabled` too. The label element is there even without
  // children, while the second line and the tooltip appear only when they have content.
  return (
    <button
      type="button"
      className={block(
        getModifiers({ raised, rounded, unelevated, outlined, active, icon, color, size, positionTooltip }),
      )}
      title={title}
      data-testid={testid}
      disabled={disabled}
      onClick={onClick}
      onMouseDown={onMouseDown}
      onFocus={isUnfocused ? blurUnlessByKey : undefined}
    >
      <span className={block.element('ripple')} />
      {icon && (
        <span className={block.element('icon')}>
          <Icon icon={icon} size="inherit" />
        </span>
      )}
      <span className={block.element('label')}>{children}</span>
      {hasContent(secondaryText) && <span className={block.element('secondary-text')}>{secondaryText}</span>}
      {loader}
      {hasContent(tooltip) && (
        <span className={block.element('tooltip')}>
          <Tooltip>{tooltip}</Tooltip>
        </span>
      )}
    </button>
  );
}
