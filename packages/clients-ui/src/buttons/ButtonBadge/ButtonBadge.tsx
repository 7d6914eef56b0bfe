/*
 * Renders a small button with an icon and an optional text inside a wrapper that also holds the
 * tooltip. The click handler goes through `resolveBlurringClick` instead of straight to the
 * button.
 */
import './ButtonBadge.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import { type ClickHandler, resolveBlurringClick } from '../../clicks';
import { hasContent } from '../../content';
import { Icon } from '../../icons/Icon/Icon';
import { Tooltip } from '../Tooltip/Tooltip';

export type ButtonBadgeProps = {
  children?: ReactNode;
  icon?: string;
  tooltip?: ReactNode;
  title?: string;
  disabled?: boolean;
  active?: boolean;
  /** The icon stands above the text, and the button fills its place: for several in a narrow row. */
  stacked?: boolean;
  testid?: string;
  onClick?: ClickHandler;
};

const block = createBlock('button-badge');
const getModifiers = resolveGetBemMods<ButtonBadgeProps>({ settings: ['active', 'stacked'] });

export function ButtonBadge({
  children,
  icon,
  tooltip,
  title,
  disabled,
  active,
  stacked,
  testid,
  onClick,
}: ButtonBadgeProps) {
  // The title sits on the wrapper, where it doesn't name the button. A button without text
  // therefore repeats it as `aria-label`, while one with text is named by that text. The icon's
  // element is rendered even without an icon, unlike the label's, which needs content.
  return (
    <div className={block.element('wrapper')} title={title}>
      {hasContent(tooltip) && <Tooltip type="primary">{tooltip}</Tooltip>}
      <button
        type="button"
        className={block(getModifiers({ active, stacked }))}
        disabled={disabled}
        data-testid={testid}
        aria-label={hasContent(children) ? undefined : title}
        onClick={resolveBlurringClick(onClick)}
      >
        <span className={block.element('icon')}>{icon && <Icon icon={icon} size="inherit" />}</span>
        {hasContent(children) && <span className={block.element('label')}>{children}</span>}
      </button>
    </div>
  );
}
