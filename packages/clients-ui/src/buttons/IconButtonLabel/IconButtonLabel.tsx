/*
 * Draws a button with an icon and a text below it, inside a wrapper that carries the title. The
 * look is split over two elements: the background color goes to the button's class, while size,
 * shape and state go to the icon's. A click runs through resolveBlurringClick before it gets to
 * the caller's handler.
 */
import './IconButtonLabel.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import { type ClickHandler, resolveBlurringClick } from '../../clicks';
import { Icon } from '../../icons/Icon/Icon';

export type IconButtonLabelProps = {
  icon?: string;
  /** The label. */
  children?: ReactNode;
  title?: string;
  /**
   * Used twice: it disables the button itself and becomes a modifier of the icon.
   */
  disabled?: boolean;
  active?: boolean;
  size?: 'medium' | 'big';
  shape?: 'circle' | 'rounded-square';
  backgroundColor?: 'primary' | 'green' | 'red';
  testid?: string;
  onClick?: ClickHandler;
};

const block = createBlock('icon-button-label');
const getModifiers = resolveGetBemMods<IconButtonLabelProps>({ values: ['backgroundColor'] });
/**
 * Kept apart from getModifiers because its result belongs to the icon element, not to the block.
 * With no size or shape given, the icon gets medium and circle.
 */
const getIconModifiers = resolveGetBemMods<IconButtonLabelProps>({
  settings: ['active', 'disabled'],
  values: ['size', 'shape'],
});

/** A button made of an icon with its name below. */
export function IconButtonLabel({
  icon,
  children,
  title,
  disabled,
  active,
  size = 'medium',
  shape = 'circle',
  backgroundColor = 'primary',
  testid,
  onClick,
}: IconButtonLabelProps) {
  return (
    <div className={block.element('wrapper')} title={title}>
      <button
        type="button"
        className={block(getModifiers({ backgroundColor }))}
        disabled={disabled}
        data-testid={testid}
        onClick={resolveBlurringClick(onClick)}
      >
        <span className={block.element('icon', getIconModifiers({ active, disabled, size, shape }))}>
          {icon && <Icon icon={icon} size="inherit" />}
        </span>
        <span className={block.element('label')}>{children}</span>
      </button>
    </div>
  );
}
