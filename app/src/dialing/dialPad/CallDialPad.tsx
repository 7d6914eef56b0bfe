import './CallDialPad.css';

import {
  createBlock,
  DialpadField,
  ExtendedDialPad,
  ExtendedDialPadButton,
  ExtendedDialPadFooter,
  ExtendedDialPadKeys,
  Fab,
  Icon,
  keepWriting,
  useClickOutside,
  useFocus,
  useKeyboardActions,
} from '@pelora/clients-ui';
import type { KeyboardActionsOrchestrator } from '@pelora/sdk';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useRef, useState } from 'react';

import type { CallHistoryStore } from '../../call-history';
import type { KindOfCall } from '../../calls';
import { useMessages, useTimeToNotice } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { DialedValueAutocomplete } from '../autocomplete/createDialedValueAutocomplete';
import type { ConnectionDialedSettings } from '../contracts';
import { usePadStore } from '../usePadStore';
import { AutocompleteResults, type AutocompleteResultsProps } from './AutocompleteResults';
import { getDialFieldHelperTextId, hasAvailableDialedCall, useConnectionDialedSettingsForm } from './dialField';
import { DialFieldCallButton, DialFieldResetButton } from './DialFieldButtons';

export type CallDialPadProps = AutocompleteResultsProps & {
  connectionDialedSettingsStore: ConnectionDialedSettings;
  actionsOrchestrator: KeyboardActionsOrchestrator;
  callHistoryStore: Pick<CallHistoryStore, 'items'>;
  getKindOfCall: () => KindOfCall;
  /** The same function at every drawing. */
  createAutocomplete: (form: ConnectionDialedSettings) => DialedValueAutocomplete;
};

const DIAL_PAD_KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '.', '0', '@'];

const block = createBlock('call-dial-pad');

export function CallDialPad(props: CallDialPadProps) {
  const { connectionDialedSettingsFormStore: form } = useConnectionDialedSettingsForm(props);
  return form ? <DialPadForm {...props} form={form} /> : null;
}

const DialPadForm = observer(function DialPadForm({
  form,
  ...props
}: CallDialPadProps & { form: ConnectionDialedSettings }) {
  const formatMessage = useMessages();
  const [isFocused, setIsFocused] = useState(false);
  const lastCallEnd = props.callHistoryStore.items[0]?.endTime ?? 0;
  /** The last end of a call at the time of typing. */
  const typedAfter = useRef<number>(undefined);
  const hasHadTimeToNotice = useTimeToNotice(lastCallEnd);
  const { elementRef: inputRef, setFocus } = useFocus<HTMLInputElement>();
  const fieldRef = useRef<HTMLDivElement>(null);
  const resultsRef = useRef<HTMLDivElement>(null);
  useClickOutside([fieldRef, resultsRef], () => setIsFocused(false));
  const autocomplete = usePadStore(props.createAutocomplete, form);

  const { dialedValue, error, conference } = form;
  const kind = props.getKindOfCall();
  const getKindOfCall = () => kind;
  const isBusyOutgoingCall = !kind.isPossibleCall && kind.reason === 'busyOutgoingCall';
  const isAvailableCall = hasAvailableDialedCall({ connectionDialedSettingsFormStore: form, getKindOfCall });
  const helperTextId = getDialFieldHelperTextId({ error, getKindOfCall });
  const isTyping = isFocused && dialedValue !== '';
  const { hintText: hint, associatedNumber } = autocomplete?.completion ?? {};
  const complete = () => {
    if (associatedNumber) form.setDialedValue(associatedNumber);
  };
  // With nothing left to complete, Tab has to lead on from the field.
  const hasCompletion = Boolean(associatedNumber) && associatedNumber !== dialedValue;

  const call = () => {
    if (form.parsedDialedValue) void props.callToServerByNumberWithConditionalConfirm(form.parsedDialedValue);
    setIsFocused(false);
  };
  const reset = () => {
    form.resetDialedValue();
    setFocus();
  };
  const type = (text: string) => {
    form.setDialedValue(text);
    // The field keeps the keyboard while the keys are clicked, so no new focus would tell.
    setIsFocused(true);
  };
  useKeyboardActions({
    actionsOrchestrator: props.actionsOrchestrator,
    onPressEnterButton: () => {
      // The pad opens with an old number, and by itself at a call's end. An Enter right after either was pressed twice, or
      // meant for what was there before, unless a number has been typed since.
      if (isAvailableCall && (typedAfter.current === lastCallEnd || hasHadTimeToNotice())) call();
    },
  });

  return (
    <div
      className={block()}
      data-testid={TOUR_TEST_IDS.dialing.dialpad}
      onInput={() => {
        typedAfter.current = lastCallEnd;
      }}
    >
      <div className={block.element('field')} ref={fieldRef}>
        <DialpadField
          isInitialFocus
          forwardedRef={inputRef}
          value={dialedValue}
          hint={hint}
          placeholder={formatMessage(messagesDescriptors.number)}
          helperText={helperTextId && formatMessage(messagesDescriptors[helperTextId], { message: conference ?? '' })}
          disabled={isBusyOutgoingCall}
          icon={
            isTyping ? (
              <DialFieldCallButton isDisabled={!isAvailableCall} onClick={call} />
            ) : (
              <DialFieldResetButton isDisabled={isBusyOutgoingCall} onClick={reset} />
            )
          }
          onChange={type}
          onTab={hasCompletion ? complete : undefined}
          onClickHint={complete}
          onArrowRight={hint ? complete : undefined}
          onEnd={hint ? complete : undefined}
          onFocus={() => setIsFocused(true)}
        />
      </div>
      {isTyping && autocomplete ? (
        <div ref={resultsRef} onMouseDown={keepWriting}>
          <AutocompleteResults {...props} filteredContacts={autocomplete.filteredContacts} />
        </div>
      ) : (
        <div className={block.element('keys')}>
          <ExtendedDialPad>
            <ExtendedDialPadKeys
              muted
              buttons={DIAL_PAD_KEYS}
              disabled={isBusyOutgoingCall}
              onClick={(key) => form.setDialedValue(form.dialedValue + key)}
            />
            <ExtendedDialPadFooter>
              <div />
              <Fab
                flat
                color="primary"
                icon="call"
                shape="rounded-square"
                title={formatMessage(messagesDescriptors.call)}
                disabled={!isAvailableCall}
                onClick={call}
              />
              <ExtendedDialPadButton
                disabled={isBusyOutgoingCall}
                onClick={() => form.setDialedValue(form.dialedValue.slice(0, -1))}
              >
                <Icon icon="backspace" title={formatMessage(messagesDescriptors.deleteLastCharacter)} />
              </ExtendedDialPadButton>
            </ExtendedDialPadFooter>
          </ExtendedDialPad>
        </div>
      )}
    </div>
  );
});
