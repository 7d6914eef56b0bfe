import { Field } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect, useId, useRef } from 'react';

import { useMessages } from '../../shared';
import type { FastCall } from './createFastCall';

/** Why the last call failed stays until the next one, whatever is typed. */
function chooseHelperText(state: FastCall['state']) {
  if (state.isErrorFailedFastCall) return 'participantDoesNotExistOrNotAvailableError';
  if (state.isErrorNoAnswerFastCall) return 'participantDidNotAnswerError';
  return state.isErrorUnknownFastCall ? 'unknownCallError' : state.errorNumber;
}

export const FastCallNumberField = observer(function FastCallNumberField({
  fastCall: { state, commands },
}: {
  fastCall: FastCall;
}) {
  const formatMessage = useMessages();
  const helperId = useId();
  const inputRef = useRef<HTMLInputElement>(null);
  const { isRequestedFastCall } = state;
  // A disabled field loses the focus, so it takes it again after a call that failed.
  useEffect(() => {
    if (!isRequestedFastCall) inputRef.current?.focus();
  }, [isRequestedFastCall]);

  const label = formatMessage(texts.number);
  const helperText = chooseHelperText(state);
  const isInvalid = helperText !== undefined && state.isActiveErrorNumber;
  return (
    <div>
      <Field
        required
        refProp={inputRef}
        label={label}
        // The kit shows this in the label's place while the field is invalid. The reason has a line of its own.
        helperText={label}
        persistentHelperText
        validationMsgHelperText
        value={state.number}
        invalid={isInvalid}
        disabled={isRequestedFastCall}
        renderInput={(attributes) => <input {...attributes} aria-describedby={helperId} />}
        onChange={commands.setNumber}
        onBlur={commands.setActiveErrorNumber}
      />
      <p id={helperId} className={`fast-call__helper${isInvalid ? ' fast-call__helper--invalid' : ''}`} role="status">
        {helperText && formatMessage(texts[helperText])}
      </p>
    </div>
  );
});
