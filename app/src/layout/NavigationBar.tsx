/*
 * Draws the bar from the list in BAR_ITEMS. For each entry resolveItem reads the navigation store
 * and decides whether it is drawn, active or disabled and which route a click opens; the component
 * then adds the badge and the divider. As an observer it draws again when route state or counters
 * that it read while rendering change.
 */
import { LogoSvg, Navbar, NavButton, NavButtonCount, NavDivider, NavIconButton } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { type ComponentType, Fragment } from 'react';

import { ADDRESS_BOOK_ROUTE, CONTACTS_ROUTE, HOME_ROUTE, type NavigationStore } from '../navigation';
import { formatBadgeCount, useMessages } from '../shared';
import { TOUR_TEST_IDS } from '../test-ids';
import { BAR_ITEMS, type BarBadge, type BarCounter } from './barItems';

/** What other features put into the bar. A badge draws a `NavButtonCount`, or nothing. */
export type BarSlots = Record<'CommandSearch' | BarBadge, ComponentType>;

export type NavigationBarProps = BarSlots & {
  AccountNavigationMenu: ComponentType;
  navigationStore: NavigationStore;
  /**
   * Functions rather than numbers, so that the observables behind them are read during the render
   * and tracked there.
   */
  counters: Record<BarCounter, () => number>;
  svgLogo: string;
  /**
   * The bar passes the route to open and then the item's own id. They differ only while the
   * address book stands in for the contacts.
   */
  activateRouteOrHomeById(id: string, testedId?: string): void;
};

/** The contacts' item also stands for the address book, and opens that where it can. */
function resolveItem(navigationStore: NavigationStore, id: string) {
  const route = navigationStore.getRouteById(id);
  // For other items this stays undefined, and the checks below then depend on the item's own route
  // alone.
  const addressBook = id === CONTACTS_ROUTE.id ? navigationStore.getRouteById(ADDRESS_BOOK_ROUTE.id) : undefined;
  if (!route || !(route.available || addressBook?.available)) return undefined;
  // While the address book is accessible, even a disabled contacts route gives an item that can be
  // clicked.
  return {
    isActive: route.activeOrActiveChildren,
    isDisabled: route.disabled && !addressBook?.isAccessible,
    openedId: addressBook?.isAccessible ? addressBook.id : id,
  };
}

export const NavigationBar = observer(function NavigationBar({
  AccountNavigationMenu,
  CommandSearch,
  navigationStore,
  counters,
  svgLogo,
  activateRouteOrHomeById,
  ...badges
}: NavigationBarProps) {
  const formatMessage = useMessages();
  const toHome = () => navigationStore.activateRoute(HOME_ROUTE.id);

  return (
    <Navbar
      footer={
        <>
          <CommandSearch />
          <AccountNavigationMenu />
        </>
      }
    >
      <NavButton
        label={formatMessage(messagesDescriptors.navigationHome)}
        content={<LogoSvg src={svgLogo} />}
        onClick={toHome}
      />
      {BAR_ITEMS.map(({ route: { id }, icon, label, counter, badge, isDividerAfter }) => {
        const item = resolveItem(navigationStore, id);
        // A hidden item takes its divider along, since both would sit in the same fragment.
        if (!item) return null;
        const Badge = badge && badges[badge];
        // An empty result draws no count. A badge component goes before a count, though no entry
        // in the list names both.
        const count = counter && formatBadgeCount(counters[counter]());
        return (
          <Fragment key={id}>
            <NavIconButton
              testid={TOUR_TEST_IDS.layout.navigationItem(id)}
              icon={icon}
              label={formatMessage(label)}
              isLabelVisible
              active={item.isActive}
              disabled={item.isDisabled}
              badge={Badge ? <Badge /> : count && <NavButtonCount>{count}</NavButtonCount>}
              isCloseIconOnHoverEnabled
              onClick={() => activateRouteOrHomeById(item.openedId, id)}
              onClickClose={toHome}
            />
            {isDividerAfter && <NavDivider />}
          </Fragment>
        );
      })}
    </Navbar>
  );
});
