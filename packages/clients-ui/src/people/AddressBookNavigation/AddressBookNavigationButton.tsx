/*
 * Draws one icon button of the address book's navigation, passing the click through
 * `resolveOwnClick`.
 */
import { resolveGetBemMods } from '@pelora/utils';

import { createBlock } from '../../className';
import { type ClickHandler, resolveOwnClick } from '../../clicks';
import { Icon, type IconProps } from '../../icons/Icon/Icon';

type AddressBookNavigationButtonProps = Pick<IconProps, 'icon' | 'size'> & {
  /**
   * Also serves as the `aria-label`, since the button holds only an icon and has no text to be
   * named by.
   */
  title: string;
  type?: 'forward' | 'home';
  disabled?: boolean;
  /**
   * Changes only the class name. Whether the button can be clicked depends on `disabled` alone, so
   * the caller has to keep the two in step.
   */
  active?: boolean;
  onClick?: ClickHandler;
};

const block = createBlock('address-book-navigation-button');
const getModifiers = resolveGetBemMods<AddressBookNavigationButtonProps>({ settings: ['active'], values: ['type'] });

export function AddressBookNavigationButton({
  icon,
  size,
  title,
  type,
  disabled,
  active = false,
  onClick,
}: AddressBookNavigationButtonProps) {
  return (
    <button
      type="button"
      className={block(getModifiers({ active, type }))}
      title={title}
      aria-label={title}
      disabled={disabled}
      onClick={resolveOwnClick(onClick)}
    >
      <span className={block.element('icon', { on: true })}>
        <Icon icon={icon} size={size} />
      </span>
    </button>
  );
}
