/*
 * Renders a row with an icon, a text, a meta part and an optional button of its own, plus the
 * container for such rows. Clicks are heard on the row's outer element. A row that can be clicked
 * also gets an empty button, whose click bubbles up to that same handler. One flag, `isClicked`,
 * decides the modifier, the handler and that button, so the three agree.
 */
import './ListActionItem.css';

import { isValidString, resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, useId } from 'react';

import { IconButton } from '../../buttons/IconButton/IconButton';
import { createBlock } from '../../className';
import { isClickInside } from '../../clicks';
import { hasContent } from '../../content';
import { IconCircle, type IconCircleProps } from '../../icons/IconCircle/IconCircle';

export type ListActionItemProps = {
  icon?: string;
  /**
   * Gives way to the disabled colour while the row is disabled.
   */
  iconColor?: IconCircleProps['color'];
  /** Explains the icon. */
  tooltip?: ReactNode;
  secondaryText?: ReactNode;
  meta?: ReactNode;
  /** Something else to do with the row, by a button of its own. It works in a disabled row, too. */
  iconAction?: string;
  iconActionTitle?: string;
  /**
   * Called without the click event. The button depends on `iconAction` alone and is shown without
   * this handler, too.
   */
  onClickAction?: () => void;
  onClick?: () => void;
  align?: 'top';
  disabled?: boolean;
};

/**
 * The two flags are worked out from `iconAction` and `onClick`, so an owner can't set them.
 */
type ModifierProps = Pick<ListActionItemProps, 'align' | 'disabled'> & { action: boolean; isClicked: boolean };

const block = createBlock('list-action-item');
const getModifiers = resolveGetBemMods<ModifierProps>({
  settings: ['disabled', 'action', 'isClicked'],
  values: ['align'],
});

/** A row of a `ListAction`. */
export function ListActionItem({
  icon,
  iconColor,
  tooltip,
  secondaryText,
  meta,
  iconAction,
  iconActionTitle,
  onClickAction,
  onClick,
  align,
  disabled = false,
}: ListActionItemProps) {
  // Prefix of the ids by which the empty button takes its name from the text and the meta part.
  // Without meta the second id matches nothing, and the text alone names it.
  const id = useId();
  const isClicked = Boolean(onClick) && !disabled;
  const hasText = typeof secondaryText === 'string' ? isValidString(secondaryText) : hasContent(secondaryText);
  return (
    <div
      className={block(getModifiers({ align, disabled, action: Boolean(iconAction), isClicked }))}
      onClick={(event) => {
        // React also bubbles clicks up from portals, whose elements lie outside the row in the
        // page; `isClickInside` keeps those from the handler.
        if (isClicked && isClickInside(event)) onClick?.();
      }}
    >
      <div className={block.element('inner')}>
        {icon && (
          <div className={block.element('icon')}>
            <IconCircle icon={icon} size="small" tooltip={tooltip} color={disabled ? 'disabled' : iconColor} />
          </div>
        )}
        <div className={block.element('content')} id={`${id}text`}>
          {hasText && <div className={block.element('secondary-text')}>{secondaryText}</div>}
        </div>
        {iconAction && (
          <div className={block.element('action')}>
            <IconButton
              icon={iconAction}
              color="blue"
              size="medium-small"
              title={iconActionTitle}
              onClick={() => onClickAction?.()}
            />
          </div>
        )}
        {hasContent(meta) && (
          <div className={block.element('meta')} id={`${id}meta`}>
            {meta}
          </div>
        )}
      </div>
      {/* The keyboard's way in: its click is the row's, too. */}
      {isClicked ? (
        <button type="button" className={block.element('ripple')} aria-labelledby={`${id}text ${id}meta`} />
      ) : (
        <div className={block.element('ripple')} />
      )}
    </div>
  );
}

export function ListAction({ children }: { children?: ReactNode }) {
  return <div className="list-action">{children}</div>;
}
