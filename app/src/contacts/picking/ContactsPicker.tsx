/*
 * Lets the user choose people from the contacts and the address book with one search text and one
 * selection for both. The picker keeps only the text; the selection comes from the caller and
 * passes through to the sections, whose rows change it. Since the selection is separate from the
 * filter, people whom a search hides stay chosen. Each section appears only if its own store is
 * ready, and pages its list independently.
 */
import { ExpandableListDivider } from '@pelora/clients-ui';
import { type MessageDescriptor, messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';

import { formatCountTitle, SettingsScreen, useMessages } from '../../shared';
import { type Candidate, CheckableContactsList } from '../lists/CheckableContactsList';
import { NAME_AND_NUMBER, Page, panelBlock, SearchField, usePage } from '../lists/listParts';
import type { WithPorts } from '../ports';
import { type ContactsSelection, countUniqueContacts } from './selection';

/**
 * Goes through the picker unchanged to both sections.
 */
type Choice = { selection: ContactsSelection; disabled?: boolean; limit?: number };

export type CheckableContactsSectionProps = Choice & {
  title: MessageDescriptor;
  emptyMessage: MessageDescriptor;
  entries: readonly Candidate[];
  filter: string;
};

export const CheckableContactsSection = observer(function CheckableContactsSection({
  title,
  emptyMessage,
  entries,
  filter,
  selection,
  disabled,
  limit,
}: CheckableContactsSectionProps) {
  const formatMessage = useMessages();
  // A missing limit arrives as undefined, so the default of usePage applies, which is PAGE_SIZE.
  const page = usePage(entries, NAME_AND_NUMBER, filter, limit);
  return (
    <ExpandableListDivider active title={formatCountTitle(formatMessage(title), page.count)}>
      <Page page={page} emptyMessage={entries.length === 0 && emptyMessage}>
        <CheckableContactsList
          contacts={page.shown}
          disabled={disabled}
          hasSelected={selection.hasSelected}
          select={selection.selectListItem}
          unselect={selection.unselectListItem}
        />
      </Page>
    </ExpandableListDivider>
  );
});

/**
 * The caller supplies both lists ready to show, so any exclusion of people has to happen before.
 */
type ContactsPickerProps = WithPorts &
  Choice & {
    contacts: readonly Candidate[];
    addressBook: readonly Candidate[];
    onBack: () => void;
    /** What is done with the choice. */
    action: ReactNode;
    loaderLine?: ReactNode;
    /** Stands above the search. */
    children?: ReactNode;
  };

/** A panel in which people are chosen from both lists. Its title counts them. */
export const ContactsPicker = observer(function ContactsPicker({
  ports: { contactsStore, addressBookStore },
  contacts,
  addressBook,
  onBack,
  action,
  loaderLine,
  children,
  ...choice
}: ContactsPickerProps) {
  const formatMessage = useMessages();
  const [filter, setFilter] = useState('');
  // Counts the selection itself and not the ticked rows, so it includes chosen people who are no
  // longer in either list.
  const { countSelectedContacts } = choice.selection;
  // Someone in both lists counts once: 3 contacts and 4 address book entries with one uuid in
  // common give 6. Both lists are counted here even while the section of one is not shown.
  const allContactsCount = countUniqueContacts([...contacts, ...addressBook]);
  return (
    <SettingsScreen
      title={formatMessage(messagesDescriptors.countSelectedContacts, { countSelectedContacts, allContactsCount })}
      isIndentationContainer={false}
      hasDone={false}
      action={action}
      onBack={onBack}
    >
      {children}
      <div className={panelBlock.element('head')}>
        <SearchField
          value={filter}
          onChange={setFilter}
          placeholder={messagesDescriptors.searchAmongParticipants}
          disabled={filter === '' && allContactsCount === 0}
        >
          {loaderLine}
        </SearchField>
      </div>
      {contactsStore.isSynced && (
        <CheckableContactsSection
          {...choice}
          title={messagesDescriptors.contacts}
          emptyMessage={messagesDescriptors.emptyContacts}
          entries={contacts}
          filter={filter}
        />
      )}
      {addressBookStore.isAvailable && (
        <CheckableContactsSection
          {...choice}
          title={messagesDescriptors.addressBook}
          emptyMessage={messagesDescriptors.emptyAddressBookContacts}
          entries={addressBook}
          filter={filter}
        />
      )}
    </SettingsScreen>
  );
});
