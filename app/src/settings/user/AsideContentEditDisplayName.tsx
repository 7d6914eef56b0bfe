/*
 * Edits the display name in a form of its own and hands it to the connection settings when Done is
 * pressed. The name is read once, at mounting, and serves both as the form's first value and as
 * the measure of a change, so a name that changes elsewhere doesn't disturb the typing. Done and
 * Back both end in toSettingsUser.
 */
import { Field, Text } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef, useState } from 'react';

import { type ConnectionSettings, createUserSettingsFormStore } from '../../connection-profiles';
import { SettingsScreen, useMessages } from '../../shared';

/** Nothing is stored before "Done". */
export const AsideContentEditDisplayName = observer(function AsideContentEditDisplayName({
  connectionSettingsStore: settings,
  getOwnName,
  toSettingsUser,
}: {
  connectionSettingsStore: Pick<ConnectionSettings, 'setDisplayName'>;
  getOwnName: () => string;
  toSettingsUser: () => void;
}) {
  const formatMessage = useMessages();
  const [initialName] = useState(getOwnName);
  // Given as a function, the initialiser runs for the first render only, so one form store lasts
  // as long as the component.
  const [{ userSettingsFormStore: form }] = useState(() => createUserSettingsFormStore({ displayName: initialName }));
  const inputRef = useRef<HTMLInputElement>(null);
  useEffect(() => inputRef.current?.focus(), []);

  const save = () => {
    // An account's own name would stay for whoever signs in next.
    const name = form.trimmedDisplayName;
    // Pressing Done on an unchanged name stores nothing and just leaves the screen.
    if (name && name !== initialName) settings.setDisplayName(name);
    toSettingsUser();
  };
  const title = formatMessage(texts.displayName);
  const error = form.errorDisplayName && formatMessage(texts[form.errorDisplayName]);
  // The field is marked only after it has been left; until then the error stands in the status
  // element below.
  const isInvalid = !form.valid && form.isActiveErrorDisplayName;
  return (
    <SettingsScreen title={title} isDoneDisabled={!form.valid} onBack={toSettingsUser} onDone={save}>
      <Field
        required
        withoutLine
        persistentHelperText
        validationMsgHelperText
        refProp={inputRef}
        label={title}
        placeholder={formatMessage(texts.enterName)}
        value={form.displayName}
        invalid={isInvalid}
        helperText={error}
        onChange={form.setDisplayName}
        onBlur={form.setActiveErrorDisplayName}
      />
      {/* An invalid field says it by itself. */}
      <div role="status">
        {!isInvalid && (
          <Text type="small" color="hint">
            {error}
          </Text>
        )}
      </div>
    </SettingsScreen>
  );
});
