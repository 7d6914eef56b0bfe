import './ListItem.css';

import { resolveGetBemMods } from '@pelora/utils';
import { type MouseEvent, type ReactNode, type Ref, useId } from 'react';

import { Tooltip } from '../../buttons/Tooltip/Tooltip';
import { createBlock } from '../../className';
import { isClickInside } from '../../clicks';
import { hasContent } from '../../content';

type ListItemLook = {
  disabled?: boolean;
  /** Only to be looked at: it hears no clicks, and doesn't look disabled. */
  readonly?: boolean;
  showMetaOnHover?: boolean;
  graphicCompact?: boolean;
  textCompact?: boolean;
  marked?: boolean;
  /** For people: room for an avatar, and each text stays in its line. */
  avatarList?: boolean;
  dense?: boolean;
  spacious?: boolean;
  extraSpacious?: boolean;
  divider?: boolean;
  dividerTop?: boolean;
  selected?: boolean;
  withLine?: boolean;
  rightDense?: boolean;
  variant?: 'popup' | 'compact' | 'accordion' | 'statistics' | 'mini';
  alignContent?: 'center' | 'start';
  textColor?: 'red' | 'blue';
  /** A tile of a responsive list. */
  theme?: 'responsive';
};

export type ListItemProps = ListItemLook & {
  children?: ReactNode;
  /** A second, quieter line. */
  secondaryText?: ReactNode;
  graphic?: ReactNode;
  badge?: ReactNode;
  meta?: ReactNode;
  /** Its clicks don't reach the row. */
  action?: ReactNode;
  tooltip?: ReactNode;
  secondaryGraphic?: ReactNode;
  /** Its clicks are also the row's. */
  secondaryAction?: ReactNode;
  dataId?: string;
  testid?: string;
  /** Whether it is selected, where a click selects the row and the next one takes it out. */
  pressed?: boolean;
  ref?: Ref<HTMLLIElement>;
  onClick?: () => void;
};

const block = createBlock('list-item');
const getModifiers = resolveGetBemMods<ListItemLook>({
  settings: [
    'disabled',
    'readonly',
    'showMetaOnHover',
    'graphicCompact',
    'textCompact',
    'marked',
    'avatarList',
    'dense',
    'spacious',
    'extraSpacious',
    'divider',
    'dividerTop',
    'selected',
    'withLine',
    'rightDense',
  ],
  values: ['variant', 'alignContent', 'textColor', 'theme'],
});

const stopPropagation = (event: MouseEvent) => event.stopPropagation();

/** The row of every list and menu. */
export function ListItem({
  children,
  secondaryText,
  graphic,
  badge,
  meta,
  action,
  tooltip,
  secondaryGraphic,
  secondaryAction,
  dataId,
  testid,
  pressed,
  ref,
  onClick,
  disabled = false,
  readonly = false,
  alignContent = 'center',
  ...look
}: ListItemProps) {
  const textId = useId();
  const part = (name: string, content: ReactNode) =>
    hasContent(content) && <div className={block.element(name)}>{content}</div>;

  return (
    <li
      ref={ref}
      className={block(getModifiers({ disabled, readonly, alignContent, ...look }))}
      data-id={dataId}
      data-testid={testid}
      aria-disabled={disabled || undefined}
      onClick={(event) => {
        event.stopPropagation();
        if (!disabled && !readonly && isClickInside(event)) onClick?.();
      }}
    >
      {/* The keyboard's way in: its click is the row's, too. */}
      {!readonly &&
        (onClick ? (
          <button
            type="button"
            className={block.element('ripple')}
            disabled={disabled}
            aria-labelledby={textId}
            aria-current={look.selected || undefined}
            aria-pressed={pressed}
          />
        ) : (
          <span className={block.element('ripple')} />
        ))}
      {part('graphic', badge)}
      {part('graphic', graphic)}
      <div id={textId} className={block.element('text')}>
        {hasContent(secondaryText) ? (
          <>
            {part('primary-text', children)}
            {part('secondary-text', secondaryText)}
          </>
        ) : (
          children
        )}
      </div>
      {part('meta', meta)}
      {hasContent(action) && (
        <div className={block.element('action')} onClick={stopPropagation}>
          {action}
        </div>
      )}
      {part('tooltip', hasContent(tooltip) && <Tooltip nowrap={false}>{tooltip}</Tooltip>)}
      {part('secondary-graphic', secondaryGraphic)}
      {part('secondary-action', secondaryAction)}
    </li>
  );
}
