/*
 * Draws the form for a new or an existing contact. The two exported panels differ in title,
 * starting values and the store method that saves; the host below them makes a form object from
 * the starting values and ends it when the panel closes. The aside binds its fields, toggle and
 * Done button to that object. Done submits the form, which passes the values to `onSave` only if
 * they are valid, and then the contacts are shown again.
 */
import { Divider, ExpandableListDivider, ToggleSwitch } from '@pelora/clients-ui';
import { type MessageDescriptor, messagesDescriptors } from '@pelora/translations';
import { noop } from '@pelora/utils';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';

import { FormTextField, SettingsScreen, useMessages } from '../../shared';
import { panelBlock } from '../lists/listParts';
import { GoHome } from '../panels/GoHome';
import type { EntityProps, WithPorts } from '../ports';
import { type ContactForm, type ContactFormValues, createContactForm } from './createContactForm';

type FormProps = WithPorts & { title: MessageDescriptor; onSave: (values: ContactFormValues) => void };

const sectionClass = `${panelBlock.element('block')} ${panelBlock.element('stack')}`;

/**
 * Done needs two things: fields without errors, and a store that is synced. The second can change
 * while somebody types, which is why it is read during rendering.
 */
const ContactFormAside = observer(function ContactFormAside({
  ports: { contactsStore, navigation },
  title,
  onSave,
  form,
}: FormProps & { form: ContactForm }) {
  const formatMessage = useMessages();
  const { state } = form;
  return (
    <SettingsScreen
      title={formatMessage(title)}
      isIndentationContainer={false}
      isDoneDisabled={!state.hasValid() || !contactsStore.isSynced}
      onBack={navigation.toContacts}
      onDone={() =>
        form.submit((values) => {
          // Saving comes before leaving, because navigation takes this panel away and its form
          // with it.
          onSave(values);
          navigation.toContacts();
        })
      }
    >
      <ExpandableListDivider active title={formatMessage(messagesDescriptors.basicData)}>
        <div className={sectionClass}>
          <FormTextField
            isRequired
            isShowErrorsOnlyAfterBlur
            field={state.nameField}
            label={formatMessage(messagesDescriptors.contactName)}
            onBlur={state.formatName}
          />
          <FormTextField
            isRequired
            isShowErrorsOnlyAfterBlur
            field={state.numberField}
            label={formatMessage(messagesDescriptors.number)}
          />
        </div>
      </ExpandableListDivider>
      <ExpandableListDivider active title={formatMessage(messagesDescriptors.additionally)}>
        <div className={sectionClass}>
          <ToggleSwitch
            label={formatMessage(messagesDescriptors.favoriteContact)}
            checked={state.isFavorite}
            onChange={state.toggleFavorite}
          />
          <Divider />
          <FormTextField
            isShowErrorsOnlyAfterBlur
            type="email"
            // Keeps the field from its own check, which knows no ending of more than four letters.
            refProp={noop}
            field={state.emailField}
            label={formatMessage(messagesDescriptors.email)}
          />
        </div>
      </ExpandableListDivider>
    </SettingsScreen>
  );
});

/** Keeps a form for as long as its panel is open. Later changes of `initial` don't reach it. */
function ContactFormHost({ initial, ...props }: FormProps & { initial: Partial<ContactFormValues> }) {
  // The edit panel builds a new `initial` object on each render. Used directly as the effect's
  // dependency, it would replace the form, and the text typed so far, whenever that panel renders
  // again.
  const [values] = useState(initial);
  const [form, setForm] = useState<ContactForm>();
  // Each run makes a form of its own, and its cleanup destroys that same one, so a repeated run
  // leaves no subscription behind.
  useEffect(() => {
    const created = createContactForm(values);
    // oxlint-disable-next-line react/set-state-in-effect -- made while rendering, it might never be ended
    setForm(created);
    // Afterwards, since the fields below stop watching it later than this.
    return () => queueMicrotask(() => created.destroy());
  }, [values]);
  // Draws nothing on the first pass, as the form is made only after it.
  return form && <ContactFormAside {...props} form={form} />;
}

/**
 * The starting values may be partial, such as the name, number and email from an address book
 * card; a missing `isFavorite` starts as false.
 */
export function AddContactAsideContent({ ports, ...initial }: WithPorts & Partial<ContactFormValues>) {
  return (
    <ContactFormHost
      ports={ports}
      title={messagesDescriptors.newContact}
      initial={initial}
      onSave={(values) => ports.contactsStore.addContact(values)}
    />
  );
}

export const EditContactAsideContent = observer(function EditContactAsideContent({ ports, uuid = '' }: EntityProps) {
  // If the contact is removed in the meantime, GoHome takes the place of the form and unsaved
  // input is gone.
  const contact = ports.contactsStore.getContact(uuid);
  if (!contact) return <GoHome ports={ports} />;
  const { name, number, email, isFavorite } = contact;
  return (
    <ContactFormHost
      ports={ports}
      title={messagesDescriptors.editContact}
      initial={{ name, number, email, isFavorite }}
      onSave={(values) => ports.contactsStore.editContact({ uuid, ...values })}
    />
  );
});
