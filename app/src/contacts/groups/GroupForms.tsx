/*
 * Draws the form for creating and for editing a group. GroupFormAside serves both: it makes one
 * form model, binds the name and the checkable contacts to it, and hands the result to onSubmit.
 * AddGroupForm submits under a new uuid, while EditGroupForm fills the form from an existing group
 * and submits under that group's uuid.
 */
import { Field } from '@pelora/clients-ui';
import { type MessageDescriptor, messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';

import { createUuid, SettingsScreen, useMessages } from '../../shared';
import { CheckableContactsList } from '../lists/CheckableContactsList';
import { NAME_AND_NUMBER, Page, panelBlock, SearchField, useFilter, usePage } from '../lists/listParts';
import { GoHome } from '../panels/GoHome';
import type { EntityProps, WithPorts } from '../ports';
import type { Identified } from '../records/ContactsGroup';
import { createGroupForm, type GroupFormValues } from './GroupFormModel';

/**
 * Shared by both forms, which differ in the title, the first values and what they do on submit.
 */
type GroupFormAsideProps = WithPorts & {
  title: MessageDescriptor;
  /** Read once. */
  initial?: GroupFormValues;
  onSubmit: (name: string, members: { contacts: Identified[] }) => void;
};

const GroupFormAside = observer(function GroupFormAside({
  ports: { contactsStore, navigation },
  title,
  initial = {},
  onSubmit,
}: GroupFormAsideProps) {
  const formatMessage = useMessages();
  // The function passed to useState runs on the first render alone, so the model and what was
  // typed survive later renders. EditGroupForm passes a new initial object each time, and that
  // must not reset the form.
  const [form] = useState(() => createGroupForm(initial));
  const { isEmptyContacts } = contactsStore;
  const [filter, setFilter] = useFilter(isEmptyContacts);
  const page = usePage(contactsStore.allContacts, NAME_AND_NUMBER, filter);
  // The helper text names the error from the start, but the field is marked invalid only after it
  // has been left once. A new form thus opens with a hint and not with a fault.
  const invalid = form.isActiveErrorName && form.errorName !== undefined;

  // Done needs a valid form and a synced store, and the second can change while the form is open.
  return (
    <SettingsScreen
      title={formatMessage(title)}
      isIndentationContainer={false}
      isDoneDisabled={!form.canSubmit || !contactsStore.isSynced}
      onBack={navigation.toGroups}
      onDone={() => {
        // Submits before leaving, so an error thrown by the store keeps the user on the form. The
        // members come from the model and not from the page shown, so those hidden by the search
        // are submitted too.
        onSubmit(form.name, { contacts: form.selectedContacts });
        navigation.toGroups();
      }}
    >
      <div className={panelBlock.element('block')}>
        <Field
          required
          label={formatMessage(messagesDescriptors.groupName)}
          value={form.name}
          invalid={invalid}
          helperText={form.errorName && formatMessage(messagesDescriptors[form.errorName])}
          persistentHelperText={form.errorName !== undefined}
          validationMsgHelperText={invalid}
          onChange={form.setName}
          onBlur={form.setActiveErrorName}
        />
      </div>
      <SearchField
        value={filter}
        onChange={setFilter}
        placeholder={messagesDescriptors.searchAmongParticipants}
        disabled={isEmptyContacts}
        failure={contactsStore.isFailed && messagesDescriptors.failedToFetch}
      />
      <Page page={page} emptyMessage={isEmptyContacts && messagesDescriptors.emptyContacts}>
        <CheckableContactsList
          contacts={page.shown}
          hasSelected={form.hasSelected}
          select={form.select}
          unselect={form.unselect}
        />
      </Page>
    </SettingsScreen>
  );
});

/**
 * The uuid is made on submit and not on render, so redrawing the form uses up none.
 */
export function AddGroupForm({ ports }: WithPorts) {
  return (
    <GroupFormAside
      ports={ports}
      title={messagesDescriptors.newGroup}
      onSubmit={(name, { contacts }) => ports.contactsStore.createNewGroup(name, { contacts, uuid: createUuid() })}
    />
  );
}

export const EditGroupForm = observer(function EditGroupForm({ ports, uuid = '' }: EntityProps) {
  // Looked up while rendering, so a group that is removed in the meantime closes the form in
  // favour of GoHome.
  const group = ports.contactsStore.getGroupById(uuid);
  if (!group) return <GoHome ports={ports} />;
  // Changes that reach the group during editing do not show in the form. On submit its name and
  // full list of members are passed to the store together.
  return (
    <GroupFormAside
      ports={ports}
      title={messagesDescriptors.editGroup}
      initial={{ name: group.name, selectedIds: group.contactsUUIDList }}
      onSubmit={(name, { contacts }) => ports.contactsStore.editGroupById(uuid, { name, contacts })}
    />
  );
});
