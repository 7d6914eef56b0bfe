/*
 * Shows the card of one contact, from the user's own contacts or from the address book. Each
 * exported panel looks its contact up by uuid in its own store and renders GoHome if there is
 * none. Otherwise both hand it to a common view, which passes it on to the buttons. The components
 * are observers, so they follow changes of what they read while the card is open.
 */
import { Button, ContactItemInfo, type ContactRow } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { SettingsScreen, useMessages } from '../../shared';
import { GoHome } from '../panels/GoHome';
import type { EntityProps, WithPorts } from '../ports';

/**
 * Left out, `canAddToContacts` counts as false, which is how the card of an own contact goes
 * without the add button.
 */
type CardProps = WithPorts & { contact: ContactRow; canAddToContacts?: boolean };

const ContactInfoButtons = observer(function ContactInfoButtons({ ports, contact, canAddToContacts }: CardProps) {
  const formatMessage = useMessages();
  const { name, number, email } = contact;
  return (
    <>
      <Button
        raised
        size="big"
        disabled={ports.hasBusyOutgoingCall()}
        onClick={() => void ports.callToServerByNumberWithConditionalConfirm(number, name)}
      >
        {formatMessage(messagesDescriptors.call)}
      </Button>
      {canAddToContacts && (
        <Button size="big" icon="person_add" onClick={() => ports.navigation.toAddContact({ number, name, email })}>
          {formatMessage(messagesDescriptors.addToContacts)}
        </Button>
      )}
    </>
  );
});

/**
 * The edit button appears only if `onEdit` is given; the other props travel on to the buttons
 * unchanged through `card`.
 */
const ContactInfoView = observer(function ContactInfoView({
  title,
  onEdit,
  ...card
}: CardProps & { title: string; onEdit?: () => void }) {
  const formatMessage = useMessages();
  // Read here, where a change is noticed.
  const { name, number, status, email, abbr, arbitraryData } = card.contact;
  return (
    <SettingsScreen
      title={title}
      hasDone={false}
      action={
        onEdit && (
          <Button size="small" onClick={onEdit}>
            {formatMessage(messagesDescriptors.edit)}
          </Button>
        )
      }
      onBack={card.ports.navigationStore.goBack}
    >
      <ContactItemInfo
        contact={{ name, number, status, email, abbr, arbitraryData }}
        emailTitle={formatMessage(messagesDescriptors.email)}
        arbitraryTitle={formatMessage(messagesDescriptors.additionalInformation)}
        buttonsDirection="column"
        buttons={<ContactInfoButtons {...card} />}
      />
    </SettingsScreen>
  );
});

export const AsideContentContactInfo = observer(function AsideContentContactInfo({ ports, uuid = '' }: EntityProps) {
  const formatMessage = useMessages();
  const contact = ports.contactsStore.getContact(uuid);
  // Also reached when the contact is removed while its card is open, since the lookup is repeated
  // on each render.
  if (!contact) return <GoHome ports={ports} />;
  return (
    <ContactInfoView
      ports={ports}
      title={formatMessage(messagesDescriptors.contacts)}
      contact={contact}
      onEdit={() => ports.navigation.toEditContact({ uuid })}
    />
  );
});

export const AsideContentAddressBookContactInfo = observer(function AsideContentAddressBookContactInfo({
  ports,
  uuid = '',
}: EntityProps) {
  const formatMessage = useMessages();
  const entry = ports.addressBookStore.getContact(uuid);
  if (!entry) return <GoHome ports={ports} />;
  // Whether the entry can be added is decided by its number, not its uuid: the two stores are
  // matched by number, so an entry already among the contacts under another name isn't offered
  // again.
  return (
    <ContactInfoView
      ports={ports}
      title={formatMessage(messagesDescriptors.addressBook)}
      contact={entry}
      canAddToContacts={ports.contactsStore.hasNoContactByNumber(entry.number)}
    />
  );
});
