/*
 * Draws the back, forward and home buttons, followed by the name of the shown group and the way to
 * those above it. It keeps no history itself: the owner says by two flags which directions are
 * closed, and moves when a handler is called. Both flags default to false, so without them every
 * button is enabled.
 */
import './AddressBookNavigation.css';

import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import type { ClickHandler } from '../../clicks';
import { Icon } from '../../icons/Icon/Icon';
import { useLabels } from '../../translations/labels';
import { AddressBookNavigationButton } from './AddressBookNavigationButton';

export type AddressBookNavigationProps = {
  /** There is nothing before in the history. */
  isNotExistPrevious?: boolean;
  isNotExistForward?: boolean;
  goBack?: ClickHandler;
  goForward?: ClickHandler;
  /**
   * Takes no flag of its own: the button is enabled and disabled together with back.
   */
  goHome?: ClickHandler;
  /** The group that is shown at the top. */
  rootGroupName?: ReactNode;
  /** The way to the groups above it. */
  parentList?: ReactNode;
};

const block = createBlock('address-book-navigation');

/**
 * Keeps the two props opposite, so that a button can't look active while it is disabled:
 * `toSwitch(true)` gives `disabled: true, active: false`.
 */
const toSwitch = (disabled: boolean) => ({ disabled, active: !disabled });

/**
 * One element made at module level and placed twice, on either side of the parent list. React
 * allows this because elements are immutable.
 */
const separator = <Icon icon="chevron_right" color="blue-gray" size="smallest" />;

/** Walks through the groups of the address book as through the pages of a browser. */
export function AddressBookNavigation({
  isNotExistPrevious = false,
  isNotExistForward = false,
  goBack,
  goForward,
  goHome,
  rootGroupName,
  parentList,
}: AddressBookNavigationProps) {
  const labels = useLabels();
  // Used for back and home alike: with nothing before in the history, home is disabled too.
  const back = toSwitch(isNotExistPrevious);
  return (
    <div className={block()}>
      <div className={block.element('actions')}>
        <AddressBookNavigationButton icon="chevron_left" size="small" title={labels.back} {...back} onClick={goBack} />
        <AddressBookNavigationButton
          icon="chevron_right"
          size="small"
          type="forward"
          title={labels.forward}
          {...toSwitch(isNotExistForward)}
          onClick={goForward}
        />
        <AddressBookNavigationButton
          icon="home"
          size="lessened"
          type="home"
          title={labels.home}
          {...back}
          onClick={goHome}
        />
      </div>
      {rootGroupName && <span className={block.element('root-name')}>{rootGroupName}</span>}
      {parentList && (
        <div className={block.element('parent-list-wrapper')}>
          {separator}
          <div className={block.element('parent-list')}>{parentList}</div>
          {separator}
        </div>
      )}
    </div>
  );
}
