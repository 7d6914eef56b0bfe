/*
 * Draws contacts as rows that can be clicked, with optional actions at the end of each row. The
 * list hands its shared props unchanged to every row, and a row reports back with plain values,
 * not with the contact object.
 */
import { List, ListItem, UserAvatar } from '@pelora/clients-ui';
import { getInitialsFromName } from '@pelora/utils';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

import type { ContactStatus } from '../records/values';

/** One of the user's own, or one of the address book. */
export type ListedContact = Readonly<{
  /**
   * Identifies the row for React, apart from the uuid, which is what the callbacks receive.
   */
  key: string;
  uuid: string;
  name: string;
  number: string;
  status: ContactStatus;
}>;

export type ContactsListProps = {
  contacts: readonly ListedContact[];
  isShowStatus: boolean;
  isBusyOutgoingCall: boolean;
  /** Shown while the pointer or the keyboard is on the row. */
  renderActions?: (uuid: string) => ReactNode;
  onClick: (contact: { uuid: string; number: string }) => void;
};

/**
 * An observer of its own, so if a contact is observable, a change in it redraws one row and not
 * the list. Without isShowStatus the avatar gets no status at all, even if one is known.
 */
const ContactRow = observer(function ContactRow({
  contact,
  isShowStatus,
  isBusyOutgoingCall,
  renderActions,
  onClick,
}: Omit<ContactsListProps, 'contacts'> & { contact: ListedContact }) {
  const { uuid, name, number } = contact;
  return (
    <ListItem
      avatarList
      showMetaOnHover
      disabled={isBusyOutgoingCall}
      graphic={<UserAvatar status={isShowStatus ? contact.status : undefined}>{getInitialsFromName(name)}</UserAvatar>}
      secondaryText={number}
      meta={renderActions?.(uuid)}
      onClick={() => onClick({ uuid, number })}
    >
      {name}
    </ListItem>
  );
});

export function ContactsList({ contacts, ...row }: ContactsListProps) {
  return (
    <List dense>
      {contacts.map((contact) => (
        <ContactRow key={contact.key} contact={contact} {...row} />
      ))}
    </List>
  );
}
