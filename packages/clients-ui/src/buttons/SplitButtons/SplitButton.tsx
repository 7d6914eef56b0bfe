/*
 * Renders a button with an arrow icon that tells whether a menu is open. It keeps no state: the
 * caller holds active, changes it in onClick and passes it back.
 */
import './SplitButton.css';

import { resolveGetBemMods } from '@pelora/utils';

import { createBlock } from '../../className';
import { type ClickHandler, resolveBlurringClick, resolveOwnClick } from '../../clicks';
import { Icon, type IconColor } from '../../icons/Icon/Icon';

export type SplitButtonProps = {
  /** Whether its menu is open. */
  active?: boolean;
  type?: 'call-action';
  rounded?: boolean;
  colorIcon?: IconColor;
  title?: string;
  testid?: string;
  onClick?: ClickHandler;
  /**
   * False swaps the click wrapper for resolveOwnClick, which leaves the focus on the button after
   * a mouse click.
   */
  blurAfterClick?: boolean;
};

const block = createBlock('split-button');
const getModifiers = resolveGetBemMods<SplitButtonProps>({ settings: ['active', 'rounded'], values: ['type'] });

/** Opens the menu of the button beside it. Its click never reaches the elements around it. */
export function SplitButton({
  active = false,
  type,
  rounded,
  colorIcon,
  title,
  testid,
  onClick,
  blurAfterClick = true,
}: SplitButtonProps) {
  // As active falls back to false, aria-expanded is written as "false" for a closed menu instead
  // of being left out.
  return (
    <button
      type="button"
      className={block(getModifiers({ active, rounded, type }))}
      title={title}
      aria-expanded={active}
      data-testid={testid}
      onClick={(blurAfterClick ? resolveBlurringClick : resolveOwnClick)(onClick)}
    >
      <Icon icon="expand_less" color={colorIcon} size="lessened" />
    </button>
  );
}
