/*
 * Draws the first tab of the form: name and description, usage, access, schedule and invitations,
 * then whatever the caller adds. Each group asks `form` for its own fields and decides for itself
 * what to show. The fields are shared: the choice made under usage also decides whether the
 * schedule may repeat.
 */
import { Field, IconButton, useFormatMessage } from '@pelora/clients-ui';
import { messagesDescriptors, uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

import { useMessages } from '../../shared';
import { CONFERENCE_DESCRIPTION_MAX_LENGTH, CONFERENCE_NAME_MAX_LENGTH } from '../limits';
import { Choice, choose, Group, TextInput, Toggle } from './controls';
import type { FormView } from './presenters';
import { ScheduleGroup } from './ScheduleGroup';

type Props = { form: FormView };

/**
 * Two radio choices stand for one yes-or-no field: the first sets it to true, the second to false.
 * The shared name makes them one group for the browser.
 */
const UsageGroup = observer(function UsageGroup({ form }: Props) {
  const formatMessage = useFormatMessage();
  const field = form.getStartFields().permanentConferenceField;
  // A usage that can't be changed isn't greyed out: the whole group goes.
  if (field.hasDisabled()) return null;
  return (
    <Group title={texts.usageType}>
      <Choice
        name="usage"
        {...choose(field, true)}
        label={formatMessage(texts.permanentConference)}
        description={formatMessage(texts.permanentConferenceDescription)}
      />
      <Choice
        name="usage"
        {...choose(field, false)}
        label={formatMessage(texts.temporaryConference)}
        description={formatMessage(texts.temporaryConferenceDescription)}
      />
    </Group>
  );
});

/**
 * Open or closed is again one field with two choices. Below it come the number, which is
 * read-only, and the PIN, each shown on its own condition.
 */
const AccessGroup = observer(function AccessGroup({ form }: Props) {
  const formatMessage = useFormatMessage();
  // The PIN's label comes from another set of texts than the rest, and each set has its own
  // formatter here.
  const formatPageMessage = useMessages();
  const field = form.getSettingsFields().openConferenceField;
  const { pinField } = form.getIdentityFields();
  // Undefined until the conference has a number, so a new one shows no number field.
  const number = form.getConferenceNumber();
  // Here a disabled field means that no PIN is shown at all, along with the button that generates
  // another.
  const hasPin = !pinField.hasDisabled();
  // The outer condition repeats the two inner ones so that no empty row of columns is left when
  // there is neither number nor PIN.
  return (
    <Group title={texts.conferenceAccess}>
      <Choice name="access" {...choose(field, true)} label={formatMessage(texts.openConference)} />
      <Choice name="access" {...choose(field, false)} label={formatMessage(texts.closedConference)} />
      {(number !== undefined || hasPin) && (
        <div className="form-columns">
          {number !== undefined && <Field readOnly label={formatMessage(texts.conferenceNumber)} value={number} />}
          {hasPin && (
            <TextInput
              field={pinField}
              label={formatPageMessage(messagesDescriptors.pin)}
              button={
                <IconButton
                  icon="refresh"
                  color="gray"
                  size="medium-small"
                  title={formatMessage(texts.refreshPinCode)}
                  onClick={form.onGenerateConferencePin}
                />
              }
            />
          )}
        </div>
      )}
    </Group>
  );
});

/**
 * The toggle governs the group: the addresses and both hints are there only while its value is
 * true.
 */
const InvitationsGroup = observer(function InvitationsGroup({ form }: Props) {
  const formatMessage = useFormatMessage();
  const { notifyByEmailField, organizerEmailField, invitedEmailsField } = form.getEmailFields();
  // The condition asks for the value, not for whether the toggle is disabled: a disabled toggle
  // that is on still shows the addresses.
  return (
    <Group title={texts.invitationsAndNotifications}>
      <Toggle
        field={notifyByEmailField}
        label={texts.inviteByEmail}
        disabledTitle={texts.emailServerIntegrationNotConfigured}
      />
      {notifyByEmailField.getValue() && (
        <>
          <TextInput field={organizerEmailField} label={formatMessage(texts.organizerEmail)} />
          <TextInput field={invitedEmailsField} label={formatMessage(texts.invitedEmails)} />
          <p className="form-hint">{formatMessage(texts.enterEmailAddressesSeparatedByComma)}</p>
          <p className="form-hint">{formatMessage(texts.invitationsAndNotificationsDescription)}</p>
        </>
      )}
    </Group>
  );
});

/**
 * Not an observer, unlike the groups: a field's value read directly here wouldn't redraw the tab
 * when it changes. Such reads belong in a group or an observer of their own.
 */
export function MainTab({ form, children }: Props & { children?: ReactNode }) {
  const formatMessage = useFormatMessage();
  const { nameField, descriptionField } = form.getIdentityFields();
  // The caller's children come last, after the invitations. Both text inputs take their greatest
  // length from the shared limits.
  return (
    <>
      <Group title={texts.nameAndDescription}>
        <TextInput
          isRequired
          field={nameField}
          label={formatMessage(texts.name)}
          maxLength={CONFERENCE_NAME_MAX_LENGTH}
        />
        <TextInput
          field={descriptionField}
          label={formatMessage(texts.descriptionOptional)}
          maxLength={CONFERENCE_DESCRIPTION_MAX_LENGTH}
        />
      </Group>
      <UsageGroup form={form} />
      <AccessGroup form={form} />
      <ScheduleGroup fields={form.getStartFields()} />
      <InvitationsGroup form={form} />
      {children}
    </>
  );
}
