/*
 * Shows the user's contacts as two sections, favorites and the rest, under one search field. On
 * each render the store's contacts are copied to plain objects, filtered by the shared text and
 * drawn with actions to edit and remove. Those actions depend on the store being synced, and
 * removal checks this a second time once the user has confirmed. The two sections are paged
 * separately, so showing more of one leaves the other as it is.
 */
import { ExpandableListDivider, IconButton } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { formatCountTitle, useMessages } from '../../shared';
import { ContactsList, type ListedContact } from '../lists/ContactsList';
import {
  ContactLoaderLine,
  NAME_AND_NUMBER,
  Page,
  panelBlock,
  SearchField,
  useFilter,
  usePage,
} from '../lists/listParts';
import type { ContactsPorts, WithPorts } from '../ports';
import { showContactsError } from '../showContactsError';
import { TogglerContactsAndGroups } from './TogglerContactsAndGroups';

const debug = createDebugLogger('removeContactWithConfirmation');

/**
 * Returns at once; the rest happens after the answer. A rejected question and an error thrown
 * while the answer is handled both end in the debug log, not in a message to the user.
 */
function removeContactWithConfirmation({ notificator, contactsStore }: ContactsPorts, uuid: string): void {
  notificator.confirms.confirmRemoveContact
    .show()
    .then(() => {
      // A load may have begun while the question was open, and would bring the contact back.
      if (contactsStore.isSynced) contactsStore.removeContact({ uuid });
      else showContactsError(notificator, new Error('Contacts are not synced'));
    })
    .catch((error: unknown) => debug('error', error));
}

const EditableContactsList = observer(function EditableContactsList({
  ports,
  contacts,
}: WithPorts & { contacts: readonly ListedContact[] }) {
  const formatMessage = useMessages();
  // Editing and removing are blocked until the store is synced, but a click on the row still opens
  // the contact.
  const disabled = !ports.contactsStore.isSynced;
  return (
    <ContactsList
      contacts={contacts}
      isShowStatus={ports.isRegisteredUser()}
      isBusyOutgoingCall={ports.hasBusyOutgoingCall()}
      onClick={ports.navigation.toContactInfo}
      renderActions={(uuid) => (
        <>
          <IconButton
            icon="edit"
            size="medium-small"
            title={formatMessage(messagesDescriptors.edit)}
            disabled={disabled}
            onClick={() => ports.navigation.toEditContact({ uuid })}
          />
          <IconButton
            icon="delete_forever"
            size="medium-small"
            title={formatMessage(messagesDescriptors.remove)}
            disabled={disabled}
            onClick={() => removeContactWithConfirmation(ports, uuid)}
          />
        </>
      )}
    />
  );
});

/** A copy, since a removed contact lives on in the former props, which React reads during development. */
const toListed = ({ key, uuid, name, number, status }: ListedContact) => ({ key, uuid, name, number, status });

export const ContactsPanel = observer(function ContactsPanel({ ports }: WithPorts) {
  const { contactsStore } = ports;
  // Empties and disables the search, and lets the second section show its message for an empty
  // list.
  const { isEmptyContacts } = contactsStore;
  const formatMessage = useMessages();
  const [filter, setFilter] = useFilter(isEmptyContacts);
  // The copying reads every listed field during this render, so it is this observer that notices a
  // new name or status. The rows get plain copies, which can't notify them. The section title
  // shows the number of matches, whereas the section's `active` depends on the stored count, so a
  // search without a matching favorite leaves it active with the message that nothing matches.
  const favorites = usePage(contactsStore.favoriteContacts.map(toListed), NAME_AND_NUMBER, filter);
  // When this list is empty but isEmptyContacts is false, the section has no rows and no message
  // until something is typed.
  const others = usePage(contactsStore.primaryContacts.map(toListed), NAME_AND_NUMBER, filter);

  return (
    <>
      <div className={panelBlock.element('head')}>
        <TogglerContactsAndGroups ports={ports} />
        <SearchField
          value={filter}
          onChange={setFilter}
          placeholder={messagesDescriptors.searchAmongContacts}
          disabled={isEmptyContacts}
          failure={contactsStore.isFailedContacts && messagesDescriptors.syncError}
        >
          <ContactLoaderLine contactsStore={contactsStore} />
        </SearchField>
      </div>
      <ExpandableListDivider
        active={contactsStore.favoriteContactsCount > 0}
        title={formatCountTitle(formatMessage(messagesDescriptors.favorites), favorites.count)}
      >
        <Page page={favorites}>
          <EditableContactsList ports={ports} contacts={favorites.shown} />
        </Page>
      </ExpandableListDivider>
      <ExpandableListDivider
        active
        title={formatCountTitle(formatMessage(messagesDescriptors.allContacts), others.count)}
      >
        <Page page={others} emptyMessage={isEmptyContacts && messagesDescriptors.emptyContacts}>
          <EditableContactsList ports={ports} contacts={others.shown} />
        </Page>
      </ExpandableListDivider>
    </>
  );
});
