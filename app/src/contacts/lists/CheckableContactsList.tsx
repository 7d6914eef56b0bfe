/*
 * Draws candidates as rows that can be ticked, while the choice itself stays with the caller. Each
 * row asks hasSelected for its contact, shows the answer as a checkbox and sends a click to select
 * or unselect by that same answer. No choice is remembered here, so a mark changes only when a new
 * render gets another answer.
 */
import { Checkbox, List, ListItem, UserAvatar } from '@pelora/clients-ui';
import { getInitialsFromName } from '@pelora/utils';
import { observer } from 'mobx-react-lite';

import type { ContactStatus } from '../records/values';
import { panelBlock } from './listParts';

/**
 * The uuid is also the React key of the row, so it must not occur twice in one list.
 */
export type Candidate = Readonly<{ uuid: string; name: string; number: string; status: ContactStatus }>;

export type CheckableContactsListProps = {
  contacts: readonly Candidate[];
  disabled?: boolean;
  hasSelected: (contact: Candidate) => boolean;
  select: (contact: Candidate) => void;
  unselect: (contact: Candidate) => void;
};

export const CheckableContactsList = observer(function CheckableContactsList({
  contacts,
  disabled,
  hasSelected,
  select,
  unselect,
}: CheckableContactsListProps) {
  return (
    <List dense>
      {contacts.map((contact) => {
        const isSelected = hasSelected(contact);
        // The checkbox is disabled because it only displays the state: the click belongs to the
        // whole row.
        return (
          <ListItem
            key={contact.uuid}
            avatarList
            disabled={disabled}
            graphic={<UserAvatar status={contact.status}>{getInitialsFromName(contact.name)}</UserAvatar>}
            secondaryText={contact.number}
            meta={
              <div className={panelBlock.element('mark')}>
                <Checkbox disabled checked={isSelected} title={contact.name} />
              </div>
            }
            onClick={() => (isSelected ? unselect(contact) : select(contact))}
          >
            {contact.name}
          </ListItem>
        );
      })}
    </List>
  );
});
