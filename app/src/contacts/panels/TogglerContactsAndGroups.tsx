/*
 * Draws the tabs that switch between address book, contacts and groups.
 */
import { Tab, TabBar } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { ADDRESS_BOOK_ROUTE, CONTACTS_ROUTE, GROUPS_ROUTE } from '../../navigation';
import { useMessages } from '../../shared';
import { panelBlock } from '../lists/listParts';
import type { WithPorts } from '../ports';

/**
 * Sets the order of the tabs. The const assertion keeps the method names as literals, so that
 * navigation[open] is type-checked.
 */
const TABS = [
  [ADDRESS_BOOK_ROUTE, messagesDescriptors.addressBook, 'toAddressBook'],
  [CONTACTS_ROUTE, messagesDescriptors.contacts, 'toContacts'],
  [GROUPS_ROUTE, messagesDescriptors.groups, 'toGroups'],
] as const;

export const TogglerContactsAndGroups = observer(function TogglerContactsAndGroups({ ports }: WithPorts) {
  const formatMessage = useMessages();
  const tabs = TABS.flatMap(([{ id }, label, open]) => {
    const route = ports.navigationStore.getRouteById(id);
    // An unavailable route leaves no tab, while a disabled one keeps its tab. With no tab left,
    // the component renders nothing.
    if (!route?.available) return [];
    // The method is passed without its object, so it must not rely on `this`.
    return (
      <Tab key={id} active={route.active} disabled={route.disabled} onClick={ports.navigation[open]}>
        {formatMessage(label)}
      </Tab>
    );
  });
  return (
    tabs.length > 0 && (
      <div className={panelBlock.element('tabs')}>
        <TabBar>{tabs}</TabBar>
      </div>
    )
  );
});
