import './IconButton.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { MouseEventHandler, ReactNode } from 'react';

import { createBlock } from '../../className';
import { type ClickHandler, resolveBlurringClick, resolveOwnClick } from '../../clicks';
import { hasContent } from '../../content';
import { Icon } from '../../icons/Icon/Icon';

export type IconButtonProps = {
  icon?: string;
  /** Shown after the icon, or in its place. */
  content?: ReactNode;
  badge?: ReactNode;
  /** Shown under the pointer; also what screen readers say. */
  title?: string;
  size?: 'small' | 'medium-small' | 'medium' | 'medium-dense' | 'biggest';
  color?: 'gray' | 'medium-gray' | 'light' | 'blue' | 'green' | 'orange' | 'error';
  variant?: 'hoverBackground';
  active?: boolean;
  /** For a button that stays down: tells screen readers whether it is. */
  pressed?: boolean;
  disabled?: boolean;
  blurAfterClick?: boolean;
  /** A progress indicator. */
  loader?: ReactNode;
  testid?: string;
  onClick?: ClickHandler;
  onMouseEnter?: MouseEventHandler<HTMLButtonElement>;
  onMouseLeave?: MouseEventHandler<HTMLButtonElement>;
};

const block = createBlock('icon-button');
const getModifiers = resolveGetBemMods<IconButtonProps>({
  settings: ['active', 'content'],
  values: ['size', 'color', 'variant'],
});

/** A button made of one icon. Its click never reaches the elements around it. */
export function IconButton({
  icon,
  content,
  badge,
  title = '',
  size = 'biggest',
  color = 'gray',
  variant,
  active,
  pressed,
  disabled,
  blurAfterClick = true,
  loader,
  testid,
  onClick,
  onMouseEnter,
  onMouseLeave,
}: IconButtonProps) {
  return (
    <span className={block.element('wrapper')} title={title}>
      <button
        type="button"
        className={block(getModifiers({ active, content, size, color, variant }))}
        disabled={disabled}
        data-testid={testid}
        aria-label={title || undefined}
        aria-pressed={pressed}
        onClick={(blurAfterClick ? resolveBlurringClick : resolveOwnClick)(onClick)}
        onMouseEnter={onMouseEnter}
        onMouseLeave={onMouseLeave}
      >
        <span className={block.element('icon')}>
          {hasContent(badge) && <span className={block.element('badge')}>{badge}</span>}
          {icon && <Icon icon={icon} size="inherit" />}
          {content}
        </span>
        {loader}
      </button>
    </span>
  );
}
