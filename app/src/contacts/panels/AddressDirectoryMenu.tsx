/*
 * Shows the menu for adding a contact or a group and for importing or exporting contacts. The
 * entries read the stores and are observers, while the menu itself depends on local state alone.
 * Two flags decide together whether it is open, and the end of an import or export clears both.
 */
import { IconButton, List, Menu, useLabels } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';

import { GROUPS_ROUTE } from '../../navigation';
import { ImportExportContactsAction } from '../file/ImportExportContactsAction';
import type { WithPorts } from '../ports';
import { MenuEntry } from './MenuEntry';

const AddContactAction = observer(function AddContactAction({ ports }: WithPorts) {
  return (
    <MenuEntry
      icon="person_add"
      label={messagesDescriptors.addContact}
      disabled={!ports.contactsStore.isSynced}
      onClick={() => ports.navigation.toAddContact()}
    />
  );
});

/**
 * If the route is not found, `disabled` is undefined and the entry stays enabled.
 */
const AddGroupAction = observer(function AddGroupAction({ ports }: WithPorts) {
  return (
    <MenuEntry
      icon="group_add"
      label={messagesDescriptors.addGroup}
      disabled={ports.navigationStore.getRouteById(GROUPS_ROUTE.id)?.disabled}
      onClick={ports.navigation.toAddGroup}
    />
  );
});

/** It stays open while a file is read: closing it would drop the import. */
export function AddressDirectoryMenu({ ports }: WithPorts) {
  const { actions } = useLabels();
  const [isOpen, setIsOpen] = useState(false);
  const [isImporting, setIsImporting] = useState(false);
  // Both flags have to go, since either of them keeps the menu open. When the menu asks to close
  // during an import, isOpen becomes false but isImporting still holds it open until this runs.
  const close = () => {
    setIsImporting(false);
    setIsOpen(false);
  };
  return (
    <Menu
      placement="bottom-end"
      parentOpen={isOpen || isImporting}
      setParentOpen={setIsOpen}
      renderAnchor={({ isActive, toggle }) => (
        <IconButton icon="more_horiz" size="medium" title={actions} active={isActive} onClick={toggle} />
      )}
    >
      <List compact>
        <AddContactAction ports={ports} />
        <AddGroupAction ports={ports} />
      </List>
      <ImportExportContactsAction ports={ports} onImportStart={() => setIsImporting(true)} onEnd={close} />
    </Menu>
  );
}
