/*
 * Asks for a display name and stores it once it is confirmed. A form store that lives as long as
 * the component holds the text, its validity and its error. The button and the Enter key lead to
 * the same `confirm`, and neither does so while the form is invalid. Cancelling has a button only
 * if `onCancel` is given.
 */
import './firstRun.css';

import { observer } from 'mobx-react-lite';
import { useEffect, useRef, useState } from 'react';

import { Button, Field, ModalFooter, ModalHeading, ModalLayout, Text, useKeyboardActions } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import type { KeyboardActionsOrchestrator } from '@pelora/sdk';
import { messagesDescriptors as texts } from '@pelora/translations';

import { createUserSettingsFormStore, type ConnectionSettings } from '../connection-profiles';
import { ACTIONS_PRIORITY, useMessages } from '../shared';

export type DisplayNameFormProps = {
  connectionSettingsStore: Pick<ConnectionSettings, 'setDisplayName'>;
  actionsOrchestrator: KeyboardActionsOrchestrator;
  confirmButtonTitle: string;
  /** Runs once the name is stored. */
  onFinish?: () => unknown;
  /** Without it the question can't be cancelled. */
  onCancel?: () => unknown;
};

const logError = createDebugLogger('DisplayNameForm').resolveDebugByMessage('error');

/** The content of a `Modal` that asks for the display name. It starts empty, whatever name is stored. */
export const DisplayNameForm = observer(function DisplayNameForm({
  connectionSettingsStore,
  actionsOrchestrator,
  confirmButtonTitle,
  onFinish,
  onCancel,
}: DisplayNameFormProps) {
  const formatMessage = useMessages();
  // The initializer keeps one store across renders; a store made in the body would lose the typed
  // text at the next one.
  const [{ userSettingsFormStore: form }] = useState(() => createUserSettingsFormStore());
  const inputRef = useRef<HTMLInputElement>(null);
  // Waits for the mount, since the ref is empty during the first render.
  useEffect(() => inputRef.current?.focus(), []);

  const confirm = () => {
    // Stored before `onFinish` is called, which may therefore count on the new name.
    if (form.trimmedDisplayName) connectionSettingsStore.setDisplayName(form.trimmedDisplayName);
    // `onFinish` may return a promise or a plain value. Wrapping it covers both, and a rejection
    // is logged instead of staying unhandled.
    Promise.resolve(onFinish?.()).catch(logError);
  };
  const cancel = () => void Promise.resolve(onCancel?.()).catch(logError);
  // Escape has a handler even without `onCancel`, but `cancel` then calls nothing. Enter gets none
  // until the form is valid, which matches the disabled button.
  useKeyboardActions({
    actionsOrchestrator,
    options: { priority: ACTIONS_PRIORITY.modals },
    onPressEscapeButton: cancel,
    onPressEnterButton: form.valid ? confirm : undefined,
  });

  const error = form.errorDisplayName && formatMessage(texts[form.errorDisplayName]);
  // The field is marked only after `onBlur` has made the error active. Until then the same text
  // stands below as a hint, so an empty form says what it needs without looking wrong from the
  // start.
  const isInvalid = !form.valid && form.isActiveErrorDisplayName;
  const footer = (
    <ModalFooter>
      <div className="first-run__buttons">
        <Button raised size="big" disabled={!form.valid} onClick={confirm}>
          {confirmButtonTitle}
        </Button>
        {onCancel && (
          <Button outlined size="big" onClick={cancel}>
            {formatMessage(texts.cancel)}
          </Button>
        )}
      </div>
    </ModalFooter>
  );
  return (
    <ModalLayout header={<ModalHeading>{formatMessage(texts.connectionSettings)}</ModalHeading>} footer={footer}>
      <Field
        required
        persistentHelperText
        validationMsgHelperText
        refProp={inputRef}
        label={formatMessage(texts.displayName)}
        placeholder={formatMessage(texts.enterName)}
        value={form.displayName}
        invalid={isInvalid}
        helperText={error}
        onChange={form.setDisplayName}
        onBlur={form.setActiveErrorDisplayName}
      />
      {/* An invalid field says it by itself. */}
      <div className="first-run__hint" role="status">
        {!isInvalid && (
          <Text type="small" color="hint">
            {error}
          </Text>
        )}
      </div>
    </ModalLayout>
  );
});
