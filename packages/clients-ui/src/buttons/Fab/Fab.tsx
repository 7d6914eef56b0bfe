/*
 * Renders a button with optional icon, badge, label and loader, and puts it in a wrapper together
 * with its tooltip. Props that only affect the look travel as one rest object to getModifiers,
 * whose result block turns into the class name; the others are taken out by name. The click
 * handler is wrapped on its way to the button, so callers pass a plain one. The component is
 * memoized, but a handler or element created anew by the parent makes it render again.
 */
import './Fab.css';

import { resolveGetBemMods } from '@pelora/utils';
import { memo, type ReactNode, type Ref } from 'react';

import { createBlock } from '../../className';
import { type ClickHandler, resolveBlurringClick } from '../../clicks';
import { hasContent } from '../../content';
import { Icon, type IconColor } from '../../icons/Icon/Icon';

export type FabProps = {
  icon?: string;
  colorIcon?: IconColor;
  /**
   * Goes into a second span of the class the icon has, after the label, so it can stand in for the
   * icon or join it.
   */
  children?: ReactNode;
  badge?: ReactNode;
  label?: ReactNode;
  /** Shown beside the button. */
  tooltip?: string;
  /** A progress indicator. */
  loader?: ReactNode;
  title?: string;
  ariaLabel?: string;
  disabled?: boolean;
  smallest?: boolean;
  mini?: boolean;
  medium?: boolean;
  flat?: boolean;
  /** One half of two joined buttons. */
  split?: boolean;
  active?: boolean;
  /**
   * Only adds a modifier: the tooltip's span is in the page whenever there is a tooltip text,
   * whether or not this is set.
   */
  isTooltipPermanentShowing?: boolean;
  /** Turns off a microphone or camera that is on. */
  isOnAir?: boolean;
  color?:
    | 'green'
    | 'split-button'
    | 'transparent'
    | 'primary'
    | 'hint'
    | 'light-gray'
    | 'orange'
    | 'red'
    | 'blue'
    | 'light-black';
  shape?: 'rounded-square';
  positionTooltip?: 'left' | 'top';
  /** Receives the wrapper around button and tooltip. */
  refProp?: Ref<HTMLDivElement>;
  testid?: string;
  onClick?: ClickHandler;
};

const block = createBlock('fab');
/**
 * What falls into look affects the class name only through these lists, so a new look prop needs
 * an entry here besides its type.
 */
const getModifiers = resolveGetBemMods<FabProps>({
  settings: ['smallest', 'mini', 'medium', 'flat', 'split', 'active', 'isTooltipPermanentShowing'],
  values: ['color', 'shape', 'positionTooltip'],
});

/** The round button for what a call is steered by. Its click never reaches the elements around it. */
export const Fab = memo(function Fab({
  icon,
  colorIcon,
  children,
  badge,
  label,
  tooltip,
  loader,
  title,
  ariaLabel,
  disabled,
  color = 'green',
  positionTooltip = 'left',
  refProp,
  isOnAir,
  testid,
  onClick,
  ...look
}: FabProps) {
  // A false isOnAir becomes undefined, which makes React leave out data-on-air. Passing false
  // itself would write the attribute with the text "false", and a selector for the bare attribute
  // would match that too.
  return (
    <div className={block.element('wrapper')} ref={refProp}>
      <button
        type="button"
        className={block(getModifiers({ ...look, color, positionTooltip }))}
        title={title}
        aria-label={ariaLabel}
        disabled={disabled}
        data-on-air={isOnAir || undefined}
        data-testid={testid}
        onClick={resolveBlurringClick(onClick)}
      >
        <div className={block.element('ripple')} />
        {icon && (
          <span className={block.element('icon')}>
            <Icon icon={icon} color={colorIcon} size="inherit" />
          </span>
        )}
        {hasContent(badge) && <span className={block.element('badge')}>{badge}</span>}
        {hasContent(label) && <span className={block.element('label')}>{label}</span>}
        {hasContent(children) && <span className={block.element('icon')}>{children}</span>}
        {loader}
      </button>
      {tooltip && <span className={block.element('tooltip')}>{tooltip}</span>}
    </div>
  );
});
