/*
 * Shows the two kinds of contact rows over the same contacts: those that are selected by a click
 * and those with a menu.
 */
import { useState } from 'react';

import { List } from '../../lists/List/List';
import { ListItem } from '../../lists/ListItem/ListItem';
import { ContactListItemWithActions } from './ContactListItemWithActions';
import { SelectableContactListItem } from './SelectableContactListItem';

/**
 * The last one has a name without letters and no status, to show a row that lacks both. `as const`
 * keeps each status a literal, which the rows' types require.
 */
const contacts = [
  { name: 'Ann Lee', number: '1001', status: 'registered' },
  { name: 'Johannes Maximilian von Dornberg-Hohenstein', number: '1002', status: 'inCall' },
  { name: '…', number: '1003' },
] as const;

export const ToSelect = () => {
  // Holds a single id, so a click on another row moves the selection, and a click on the selected
  // row leaves it as it is.
  const [selected, setSelected] = useState('1001');
  return (
    <div style={{ width: 340 }}>
      <List>
        {contacts.map((contact) => (
          <SelectableContactListItem
            key={contact.number}
            id={contact.number}
            item={contact}
            hasSelected={(id) => id === selected}
            onToggle={setSelected}
          />
        ))}
      </List>
    </div>
  );
};

/**
 * `name` is passed on as `displayName`, and the spread brings the number and the status. The
 * action does nothing, so choosing it merely closes the menu.
 */
export const WithActions = () => (
  <div style={{ width: 340 }}>
    <List>
      {contacts.map(({ name, ...contact }) => (
        <ContactListItemWithActions
          key={contact.number}
          displayName={name}
          {...contact}
          renderActionsList={(wrapAction) => (
            <List compact>
              <ListItem variant="popup" onClick={wrapAction(() => {})}>
                Remove moderator rights
              </ListItem>
            </List>
          )}
        />
      ))}
    </List>
  </div>
);
