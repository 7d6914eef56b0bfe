import './PollForm.css';

import {
  BoundTextField,
  Button,
  CheckboxField,
  createBlock,
  Divider,
  Field,
  Heading,
  IconButton,
  useFormatMessage,
} from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef, useState } from 'react';

import type { FormFields } from './ChatMessageFormPresenter';
import { POLL_MAX_OPTIONS, POLL_OPTION_MAX_LENGTH, POLL_QUESTION_MAX_LENGTH } from './formModels';

type Props = { fields: FormFields };
type SubmitProps = Props & { onSubmit: () => void };

const block = createBlock('poll-form');

function PollFormHeading() {
  const formatMessage = useFormatMessage();
  return (
    <>
      <Heading type="subtitle1" centered>
        {formatMessage(texts.pollLabel)}
      </Heading>
      <Divider />
    </>
  );
}

function PollQuestionField({ fields }: Props) {
  const formatMessage = useFormatMessage();
  const { getValue, onChange, getError, hasValid } = fields.getPollQuestionField();
  const inputRef = useRef<HTMLInputElement>(null);
  useEffect(() => {
    const { activeElement: previous, body } = document;
    inputRef.current?.focus({ preventScroll: true });
    return () => {
      // That isn't always the message: whoever wasn't writing may want to hold Space and talk.
      if (document.activeElement === body && previous instanceof HTMLElement) previous.focus({ preventScroll: true });
    };
  }, []);
  return (
    <BoundTextField
      {...{ getValue, onChange, getError, hasValid }}
      refProp={inputRef}
      label={formatMessage(texts.pollQuestionPlaceholder)}
      maxLength={POLL_QUESTION_MAX_LENGTH}
      getFieldErrorText={(error) => formatMessage(error)}
    />
  );
}

const PollOptionInput = observer(function PollOptionInput({
  fields,
  index,
  onRemove,
}: Props & { index: number; onRemove: () => void }) {
  const formatMessage = useFormatMessage();
  const value = fields.getPollOptions()[index];
  const isNew = value === undefined;
  const removeButton = (
    <IconButton icon="close" size="small" title={formatMessage(texts.pollOptionRemove)} onClick={onRemove} />
  );
  return (
    <Field
      withoutLine
      value={isNew ? fields.getPollNewOptionFieldValue() : value}
      placeholder={formatMessage(isNew ? texts.pollAddOption : texts.pollOptionPlaceholder, { index: index + 1 })}
      maxLength={POLL_OPTION_MAX_LENGTH}
      button={!isNew && fields.canRemovePollOption() ? removeButton : undefined}
      onChange={(text) =>
        isNew ? fields.attemptCommitPollNewOptionFieldValue(text) : fields.setPollOption(index, text)
      }
    />
  );
});

const PollOptionsFieldset = observer(function PollOptionsFieldset({ fields }: Props) {
  const formatMessage = useFormatMessage();
  const inputsCount = fields.getPollOptions().length + (fields.canAddPollOption() ? 1 : 0);
  /** Whoever is typing an answer goes on in it while one before it is removed, and while its first letter makes it one. */
  const [keys, setKeys] = useState(() => Array.from({ length: POLL_MAX_OPTIONS }, (_, index) => index));
  const remove = (index: number) => {
    fields.removePollOption(index);
    setKeys([...keys.toSpliced(index, 1), keys[index]!]);
  };
  return (
    <fieldset className={block.element('options')}>
      <legend className={block.element('legend')}>{formatMessage(texts.pollOptionsLegend)}</legend>
      {keys.slice(0, inputsCount).map((key, index) => (
        <PollOptionInput key={key} {...{ fields, index }} onRemove={() => remove(index)} />
      ))}
    </fieldset>
  );
});

const PollModeToggle = observer(function PollModeToggle({ fields }: Props) {
  const formatMessage = useFormatMessage();
  return (
    <CheckboxField
      label={formatMessage(texts.pollModeMultiple)}
      checked={fields.getPollMode() === 'multiple'}
      onChange={(isChecked) => fields.setPollMode(isChecked ? 'multiple' : 'single')}
    />
  );
});

const PollSubmitButton = observer(function PollSubmitButton({ fields, onSubmit }: SubmitProps) {
  const formatMessage = useFormatMessage();
  return (
    <Button size="wide" raised disabled={fields.hasDisabledSubmitPoll()} onClick={onSubmit}>
      {formatMessage(texts.createPoll)}
    </Button>
  );
});

export function PollForm({ fields, onSubmit }: SubmitProps) {
  return (
    <div className={block()}>
      <PollFormHeading />
      <PollQuestionField fields={fields} />
      <PollOptionsFieldset fields={fields} />
      <PollModeToggle fields={fields} />
      <PollSubmitButton fields={fields} onSubmit={onSubmit} />
    </div>
  );
}
