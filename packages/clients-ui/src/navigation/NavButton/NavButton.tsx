/*
 * Draws the buttons of a navigation bar: a general one with free content, an icon version built on
 * it, and a count for its corner. The icon version decides whether a click opens or closes, then
 * hands the resulting content and handler to the general button. All three share one BEM block, so
 * their class names belong together.
 */
import './NavButton.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { Badge, type BadgeProps } from '../../cards/Badge/Badge';
import { createBlock } from '../../className';
import { type ClickHandler, resolveBlurringClick } from '../../clicks';
import { Icon } from '../../icons/Icon/Icon';

type NavButtonOptions = {
  /** Shown in the graphic's corner. */
  badge?: ReactNode;
  /** Shown under the pointer; also the label, where there is no other. */
  title?: string;
  label?: string;
  isLabelVisible?: boolean;
  active?: boolean;
  disabled?: boolean;
  /** Stands at the end of the bar, with all after it. */
  alignEnd?: boolean;
  testid?: string;
  onClick?: ClickHandler;
};

export type NavButtonProps = NavButtonOptions & { content?: ReactNode; isHoverEnabled?: boolean };

/**
 * There is no `content` or `isHoverEnabled` here, because `NavIconButton` sets both itself.
 */
export type NavIconButtonProps = NavButtonOptions & {
  icon: string;
  /** While the button is active, it closes what it has opened. */
  isCloseIconOnHoverEnabled?: boolean;
  /** Then called in place of `onClick`. */
  onClickClose?: () => void;
};

const block = createBlock('nav-button');
const getModifiers = resolveGetBemMods<NavButtonProps>({
  settings: ['alignEnd', 'active', 'disabled', 'isHoverEnabled', 'isLabelVisible'],
});

export function NavButton({
  content,
  badge,
  title,
  label,
  isLabelVisible = false,
  isHoverEnabled = false,
  active = false,
  disabled = false,
  alignEnd = false,
  testid,
  onClick,
}: NavButtonProps) {
  // An empty `label` also falls back to `title`: `label=""` with `title="Chat"` gives "Chat".
  const text = label || title;
  // Without any text, the label's modifier and its span are both left out, even if
  // `isLabelVisible` is set.
  const hasLabel = isLabelVisible && Boolean(text);
  // A visible label names the button by itself, so `aria-label` is set only when it is hidden. The
  // badge is a sibling of the button, which keeps a count out of the button's name. `aria-current`
  // is dropped when inactive instead of being written as "false".
  return (
    <div
      className={block(getModifiers({ alignEnd, active, disabled, isHoverEnabled, isLabelVisible: hasLabel }))}
      title={title}
    >
      {badge}
      <button
        type="button"
        className={block.element('button')}
        disabled={disabled}
        aria-label={hasLabel ? undefined : text}
        aria-current={active || undefined}
        data-testid={testid}
        onClick={resolveBlurringClick(onClick)}
      >
        <span className={block.element('graphic')}>{content}</span>
        {hasLabel && <span className={block.element('label')}>{text}</span>}
      </button>
    </div>
  );
}

/** A section of the client, by its icon. */
export function NavIconButton({
  icon,
  active = false,
  disabled = false,
  isCloseIconOnHoverEnabled = false,
  onClick,
  onClickClose,
  ...options
}: NavIconButtonProps) {
  // An active button with the option set closes; if it is disabled or inactive, it keeps its plain
  // icon and `onClick`.
  const isClosing = isCloseIconOnHoverEnabled && active && !disabled;
  // While closing, both icons are rendered, and a missing `onClickClose` makes the click do
  // nothing rather than fall back to `onClick`. The `key` changes from "false" to "true" with that
  // state, so React mounts the main icon anew.
  return (
    <NavButton
      {...options}
      active={active}
      disabled={disabled}
      isHoverEnabled
      content={
        <>
          {isClosing && (
            <span className={block.element('close-icon')} aria-hidden>
              <Icon icon="close" size="inherit" />
            </span>
          )}
          <Icon key={String(isClosing)} icon={icon} size="inherit" isOutlined={!active} />
        </>
      }
      onClick={isClosing ? () => onClickClose?.() : onClick}
    />
  );
}

/** The badge of a `NavButton`. */
export function NavButtonCount({ children, color = 'red' }: Pick<BadgeProps, 'children' | 'color'>) {
  return (
    <div className={block.element('count')}>
      <Badge size="extra-small" color={color}>
        {children}
      </Badge>
    </div>
  );
}
