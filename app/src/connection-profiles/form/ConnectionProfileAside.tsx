/*
 * Draws the settings screen on which a connection profile is added, edited or deleted. The
 * component creates its own form store from the ports and options, and a presenter turns that
 * store into the fields and buttons shown here. Input goes back through the handlers of those
 * fields and buttons, and as an observer the component renders again when the state it read
 * changes.
 */
import './ConnectionProfileAside.css';

import { observer } from 'mobx-react-lite';
import { useState } from 'react';

import { Accordion, Button, CircularProgress, Section, useFormatMessage } from '@pelora/clients-ui';
import { usePropsView } from '@pelora/framework';
import { uiMessagesDescriptors as texts } from '@pelora/translations';

import { SettingsScreen } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import { ConnectionProfileFormPresenter } from './ConnectionProfileFormPresenter';
import { createProfileFormStore, type ProfileFormOptions, type ProfileFormPorts } from './createProfileFormStore';
import { ProfileTextField } from './ProfileTextField';

const testIds = TOUR_TEST_IDS.connectionProfiles;

/** Edits the profile of that uuid, or adds one. */
export const ConnectionProfileAside = observer(function ConnectionProfileAside({
  ports,
  ...options
}: ProfileFormOptions & { ports: ProfileFormPorts }) {
  const formatMessage = useFormatMessage();
  // The initializer runs on the first render alone, so the store lives as long as the component.
  // Other ports or another `uuid` passed later don't reach it: to edit a different profile the
  // component has to be mounted anew.
  const [store] = useState(() => createProfileFormStore(ports, options));
  const form = usePropsView(ConnectionProfileFormPresenter, { store });
  // Decides the panel's test id and whether the delete button is there.
  const isEditing = options.uuid !== undefined;
  // Fixed at the first render, so that the focus doesn't follow the typing. A profile that opens
  // with authorization on, a name and no password puts the user straight into the password field.
  // A new profile without a name doesn't, and neither does emptying the password later.
  const [lacksPassword] = useState(
    () => form.authorization.getValue() && form.name.getValue() !== '' && form.password.getValue() === '',
  );

  // The loader is `false` unless a save is running, which leaves the button with its plain text.
  const saveButton = (
    <Button
      size="small"
      testid={testIds.saveProfileButton}
      disabled={form.save.hasDisabled()}
      loader={form.hasSaveInProgress() && <CircularProgress active size="small" />}
      onClick={() => form.save.onClick()}
    >
      {formatMessage(texts.save)}
    </Button>
  );
  // Saving can be started from the button and through `onDone`. Both take their disabled state
  // from `form.save`, so neither way is open while the other is shut.
  return (
    <SettingsScreen
      title={formatMessage(texts.profileSettings)}
      testid={isEditing ? testIds.editProfilePanel : testIds.addProfilePanel}
      isIndentationContainer={false}
      action={saveButton}
      isDoneDisabled={form.save.hasDisabled()}
      onBack={form.back.onClick}
      onDone={() => form.save.onClick()}
    >
      <Section title={formatMessage(texts.nameAndAddress)}>
        <div className="connection-profile-aside__fields">
          <ProfileTextField field={form.profileName} label={texts.profileName} />
          <ProfileTextField field={form.serverUrl} label={texts.serverAddress} />
        </div>
      </Section>
      <div className="connection-profile-aside__account">
        <Accordion
          toggleContent
          label={formatMessage(texts.authorize)}
          active={form.authorization.getValue()}
          disabled={form.authorization.hasDisabled()}
          collapseOnDisabled={false}
          onChange={form.authorization.onChange}
        >
          <ProfileTextField field={form.name} label={texts.number} />
          <ProfileTextField
            field={form.password}
            label={texts.password}
            type="password"
            isFocusedAtFirst={lacksPassword}
          />
        </Accordion>
      </div>
      {isEditing && (
        <div className="connection-profile-aside__delete">
          <Button outlined color="red" disabled={form.remove.hasDisabled()} onClick={() => form.remove.onClick()}>
            {formatMessage(texts.deleteProfile)}
          </Button>
        </div>
      )}
    </SettingsScreen>
  );
});
