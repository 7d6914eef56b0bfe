import {
  DialpadField,
  Icon,
  List,
  ListItem,
  Modal,
  ModalContent,
  ModalHeading,
  useFocus,
  useKeyboardActions,
} from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { flushSync } from 'react-dom';

import type { KindOfCall } from '../../calls';
import type { DialogKeys } from '../../invitations';
import { Dialog, DialogFooter, useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { ConnectionDialedSettings } from '../contracts';
import { conferenceUrlToDialedValue } from '../dialedValue/grammar';
import {
  getDialFieldHelperTextId,
  hasAvailableDialedCall,
  useConnectionDialedSettingsForm,
} from '../dialPad/dialField';
import { DialFieldResetButton } from '../dialPad/DialFieldButtons';
import { isPasteDialable } from './isPasteDialable';

export type ConnectToMeetingModalProps = DialogKeys & {
  connectionDialedSettingsStore: ConnectionDialedSettings;
  getKindOfCall: () => KindOfCall;
  closeModal: () => void;
  /** Comes after `closeModal`. */
  onClickCall: (number: string) => unknown;
};

type WithForm = { form: ConnectionDialedSettings };

const logFailure = createDebugLogger('ConnectToMeetingModal').resolveDebugByMessage('failed to read the clipboard');

/**
 * The browser may ask the user first. An answer that comes after the user has begun to type is dropped.
 * The text is selected: whoever pastes the link all the same replaces it.
 */
function fillFromClipboard(form: ConnectionDialedSettings, input: HTMLInputElement | null): () => void {
  const before = form.dialedValue;
  let isOpen = true;
  const fill = async () => {
    const text = await navigator.clipboard.readText();
    if (!isOpen || form.dialedValue !== before || !isPasteDialable(text)) return;
    flushSync(() => form.setDialedValue(conferenceUrlToDialedValue(text)));
    input?.select();
  };
  fill().catch(logFailure);
  return () => {
    isOpen = false;
  };
}

const DialedParts = observer(function DialedParts({ form }: WithForm) {
  const formatMessage = useMessages();
  const rows = [
    { icon: 'link', label: texts.connectionAddress, value: form.sipServerUrl },
    { icon: 'call', label: texts.conference, value: form.isValidConference ? form.conference : undefined },
    { icon: 'pin', label: texts.pin, value: form.pin },
  ].filter(({ value }) => value);
  return (
    <List>
      {rows.map(({ icon, label, value }, index) => (
        <ListItem
          key={icon}
          readonly
          withLine={index < rows.length - 1}
          graphic={<Icon icon={icon} />}
          secondaryText={formatMessage(label)}
        >
          {value}
        </ListItem>
      ))}
    </List>
  );
});

const ConnectToMeetingForm = observer(function ConnectToMeetingForm({
  form,
  getKindOfCall,
  actionsOrchestrator,
  actionsPriority,
  closeModal,
  onClickCall,
}: ConnectToMeetingModalProps & WithForm) {
  const formatMessage = useMessages();
  const { elementRef: inputRef, setFocus } = useFocus<HTMLInputElement>();
  useEffect(() => fillFromClipboard(form, inputRef.current), [form, inputRef]);
  const kind = getKindOfCall();
  const isBusyOutgoingCall = !kind.isPossibleCall && kind.reason === 'busyOutgoingCall';
  const isAvailableCall = hasAvailableDialedCall({ connectionDialedSettingsFormStore: form, getKindOfCall });
  const helperTextId = getDialFieldHelperTextId({ error: form.error, getKindOfCall });

  const connect = () => {
    const number = form.parsedDialedValue;
    if (!number) return;
    closeModal();
    onClickCall(number);
  };
  const reset = () => {
    form.resetDialedValue();
    setFocus();
  };
  useKeyboardActions({
    actionsOrchestrator,
    options: { priority: actionsPriority },
    onPressEscapeButton: closeModal,
    onPressEnterButton: isAvailableCall ? connect : undefined,
  });

  return (
    <Modal size="medium" height="adaptive" withBackdrop testid={TOUR_TEST_IDS.home.overlays.connectToMeeting}>
      <ModalHeading centered>{formatMessage(texts.connectingToConference)}</ModalHeading>
      <ModalContent>
        <DialpadField
          isInitialFocus
          forwardedRef={inputRef}
          value={form.dialedValue}
          placeholder={formatMessage(texts.enterConnectionLink)}
          helperText={helperTextId && formatMessage(texts[helperTextId], { message: form.conference ?? '' })}
          disabled={isBusyOutgoingCall}
          icon={<DialFieldResetButton isDisabled={isBusyOutgoingCall} onClick={reset} />}
          onChange={(text) => form.setDialedValue(text)}
          onPaste={conferenceUrlToDialedValue}
        />
        <DialedParts form={form} />
      </ModalContent>
      <DialogFooter disabled={!isAvailableCall} onCancel={closeModal} onClick={connect}>
        {formatMessage(texts.connect)}
      </DialogFooter>
    </Modal>
  );
});

/** Asks for a number or a link, and offers the one on the clipboard. Open for as long as it is mounted. */
export function ConnectToMeetingModal(props: ConnectToMeetingModalProps) {
  const { connectionDialedSettingsFormStore: form } = useConnectionDialedSettingsForm(props);
  if (!form) return null;
  return (
    <Dialog onClickBackdrop={props.closeModal}>
      <ConnectToMeetingForm {...props} form={form} />
    </Dialog>
  );
}
