/*
 * Lays out two text fields and three selects, each an observer that reads its own field object.
 * The parent fetches those objects but not their values, so typing re-renders the field concerned
 * rather than the whole form.
 */
import { createBlock, Field, Select, SelectOption, useFormatMessage } from '@pelora/clients-ui';
import { type MessageDescriptor, uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import type { SurfoOption } from './adapters';
import { AUTO_OPTION, type SurfoFormFields } from './SurfoParticipantFormPresenter';

const block = createBlock('remote-browser');

/**
 * Takes the field type from the presenter's getter of that name, so a change there shows up here
 * as a type error. The getter for the link stands for both text fields and the one for speed
 * stands for the three selects, as each group is built alike.
 */
type FieldProps<Name extends keyof SurfoFormFields> = {
  field: ReturnType<SurfoFormFields[Name]>;
  label: MessageDescriptor;
};

const SurfoParticipantTextField = observer(function SurfoParticipantTextField({
  field,
  label,
}: FieldProps<'getUriField'>) {
  const formatMessage = useFormatMessage();
  const error = field.getError();
  return (
    <Field
      required
      persistentHelperText
      validationMsgHelperText
      showErrorsOnlyAfterBlur={field.getValue() === ''}
      label={formatMessage(label)}
      value={field.getValue()}
      disabled={field.hasDisabled()}
      invalid={!field.hasValid()}
      helperText={error && formatMessage(error)}
      onChange={field.onChange}
    />
  );
});

const SurfoParticipantSelectField = observer(function SurfoParticipantSelectField({
  field,
  label,
  formatOption = (option) => option.label,
}: FieldProps<'getSpeedField'> & { formatOption?: (option: SurfoOption) => string }) {
  const formatMessage = useFormatMessage();
  // The first option is there even when the list is empty. Its value is the marker that the
  // presenter stores as undefined, so choosing it clears the field.
  return (
    <Select
      label={formatMessage(label)}
      value={field.getValue()}
      disabled={field.hasDisabled()}
      onChange={field.onChange}
    >
      <SelectOption value={AUTO_OPTION}>{formatMessage(texts.surfoParticipantAuto)}</SelectOption>
      {field.getOptions().map((option) => (
        <SelectOption key={option.value} value={option.value}>
          {formatOption(option)}
        </SelectOption>
      ))}
    </Select>
  );
});

/**
 * Speed options have the bare number as their label, so '1024' gets its translated unit here; the
 * other two selects show their labels unchanged.
 */
export function SurfoParticipantFormFields({ fields }: { fields: SurfoFormFields }) {
  const formatMessage = useFormatMessage();
  return (
    <div className={block.element('fields')}>
      <SurfoParticipantTextField field={fields.getUriField()} label={texts.surfoParticipantUri} />
      <SurfoParticipantTextField field={fields.getTitleField()} label={texts.surfoParticipantDescription} />
      <SurfoParticipantSelectField
        field={fields.getSpeedField()}
        label={texts.surfoParticipantSpeed}
        formatOption={({ value }) => formatMessage(texts.kilobitsPerSecond, { value })}
      />
      <SurfoParticipantSelectField field={fields.getResolutionField()} label={texts.surfoParticipantResolution} />
      <SurfoParticipantSelectField field={fields.getFpsField()} label={texts.surfoParticipantFps} />
    </div>
  );
}
