/*
 * Draws when a conference starts: at once, by schedule, or repeatedly. Each toggle opens the next
 * part: the schedule shows date, time and duration, and repeating shows the whole repeat block.
 * The values stay in the fields, so hiding a part here changes none of them.
 */
import { Button, DatePicker, FieldDropdown, TimePicker, useFormatMessage, useLocale } from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { msPerMinute } from '@pelora/utils';
import { observer } from 'mobx-react-lite';

import { formatConferenceFormError } from '../fields/errors';
import { CONFERENCE_DURATIONS, START_STEP_MINUTES } from '../limits';
import { Group, Toggle } from './controls';
import type { BoundField, StartFieldsView } from './presenters';
import { RepeatBlock } from './RepeatBlock';

/**
 * The duration can be typed or picked from a menu of ready ones. Values are compared as text, so a
 * button is marked only when the field holds exactly its value, and a duration outside the list
 * marks none.
 */
const DurationField = observer(function DurationField({ field }: { field: BoundField<string> }) {
  const formatMessage = useFormatMessage();
  const error = field.getError();
  // One error drives three props: its text, and two flags that keep the text in view as a
  // validation message. Picking from the menu goes through `selectAndClose`, which also closes it.
  return (
    <FieldDropdown
      inModal
      required
      showErrorsOnlyAfterBlur
      label={formatMessage(texts.duration)}
      value={field.getValue()}
      invalid={!field.hasValid()}
      helperText={error && formatConferenceFormError(error, formatMessage)}
      persistentHelperText={error !== undefined}
      validationMsgHelperText={error !== undefined}
      onChange={field.onChange}
    >
      {(menu) => (
        <div className="form-durations">
          {CONFERENCE_DURATIONS.map((value) => (
            <Button
              key={value}
              color="gray"
              active={value === field.getValue()}
              onClick={() => menu.selectAndClose(value)}
            >
              {formatMessage(texts.minutes, { value })}
            </Button>
          ))}
        </div>
      )}
    </FieldDropdown>
  );
});

export const ScheduleGroup = observer(function ScheduleGroup({ fields }: { fields: StartFieldsView }) {
  const formatMessage = useFormatMessage();
  const locale = useLocale();
  const { startImmediatelyField, enableScheduleField, timestampField, repeatEnabledField } = fields;
  const isScheduled = enableScheduleField.getValue();
  // Repeating takes both a schedule and a permanent conference. For a temporary one the toggle and
  // the block are gone, even if the repeat field still holds true.
  const mayRepeat = isScheduled && fields.permanentConferenceField.getValue();
  // Date and time are two pickers over one timestamp. Each reports to the same handler, so each
  // must give the whole moment, not just its own half.
  const start = { locale, value: timestampField.getValue(), onChange: timestampField.onChange };
  // The immediate start disappears when it is disabled, while the schedule's toggle is always
  // drawn. The repeat block comes last and needs all three: schedule, permanent conference and
  // repeat switched on.
  return (
    <Group title={texts.schedule}>
      {!startImmediatelyField.hasDisabled() && (
        <Toggle field={startImmediatelyField} label={texts.startImmediatelyAfterCreation} />
      )}
      <Toggle field={enableScheduleField} label={texts.startBySchedule} />
      {isScheduled && (
        <div className="form-columns form-columns--three">
          <DatePicker {...start} label={formatMessage(texts.date)} />
          <TimePicker
            {...start}
            label={formatMessage(texts.time)}
            timeIntervals={START_STEP_MINUTES}
            deltaMinEnabledTime={msPerMinute}
          />
          <DurationField field={fields.durationField} />
        </div>
      )}
      {mayRepeat && <Toggle field={repeatEnabledField} label={texts.repeatStart} />}
      {mayRepeat && repeatEnabledField.getValue() && <RepeatBlock fields={fields} />}
    </Group>
  );
});
