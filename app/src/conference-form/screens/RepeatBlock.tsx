/*
 * Draws the settings of a repeating start: how often, on which days, and until when. The frequency
 * picks one of three layouts, and all of them share a single interval field. What is chosen goes
 * straight to the fields, and a summary of the rule is built from the schedule that they give
 * back. The caller decides whether the block is shown at all.
 */
import { CheckboxField, DatePicker, Select, SelectOption, useFormatMessage, useLocale } from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { getWeekdayName } from '@pelora/utils';
import { observer } from 'mobx-react-lite';

import { formatRepeatRule } from '../schedule/formatRepeatRule';
import { FREQUENCIES, WEEKDAY_NAMES } from '../schedule/values';
import { Choice, type ChoiceProps, choose, Group, TextInput } from './controls';
import type { BoundField, StartFieldsView } from './presenters';

type Props = { fields: StartFieldsView };

/**
 * Both monthly ways are given the same interval field, so `isChosen` is what tells the live input
 * from the resting one.
 */
type IntervalChoiceProps = Pick<ChoiceProps, 'isChosen' | 'onChoose' | 'label'> & { interval: BoundField<string> };

/** A way to repeat, with the interval beside it. The interval of a way that isn't chosen asks for nothing. */
function IntervalChoice({ interval, ...choice }: IntervalChoiceProps) {
  const { isChosen } = choice;
  // A copy with three answers replaced: it is disabled, valid and without an error, but shows the
  // same value. Without it, a wrong interval would be marked at both monthly ways. The spread
  // takes own properties only, so the field must carry its methods itself, not on a prototype.
  const resting = { ...interval, hasDisabled: () => true, hasValid: () => true, getError: () => undefined };
  return (
    <Choice {...choice} name="repeat-mode">
      <TextInput field={isChosen ? interval : resting} label={choice.label} isRequired={isChosen} />
    </Choice>
  );
}

/**
 * Daily and weekly return early, and monthly is what remains: a new frequency would land in the
 * monthly layout unless it gets a branch of its own.
 */
const WhenToRepeat = observer(function WhenToRepeat({ fields }: Props) {
  const formatMessage = useFormatMessage();
  const { intervalField: interval, intervalTypeDaysField, intervalTypeMonthsField, weekDaysField } = fields;
  // Still the text as typed: it goes into the labels, which follow the input at once.
  const value = interval.getValue();
  // Every workday has no interval, so it is a plain choice beside the one that has an input.
  if (fields.hasDailyFrequency())
    return (
      <div className="form-columns">
        <IntervalChoice
          {...choose(intervalTypeDaysField, 'every_n_days')}
          interval={interval}
          label={formatMessage(texts.everyNDays, { value })}
        />
        <Choice
          name="repeat-mode"
          {...choose(intervalTypeDaysField, 'workdays')}
          label={formatMessage(texts.everyWorkday)}
        />
      </div>
    );
  // Weekly has one way to repeat, so its interval is always live and required. A checkbox passes
  // its day, not a new list: the field itself works out whether to add or remove it.
  if (fields.hasWeeklyFrequency())
    return (
      <>
        <TextInput isRequired field={interval} label={formatMessage(texts.everyNWeeks, { value })} />
        <div className="form-weekdays">
          {WEEKDAY_NAMES.map((day) => (
            <CheckboxField
              key={day}
              type="reversed"
              label={formatMessage(texts[day])}
              checked={weekDaysField.hasChecked(day)}
              onChange={() => weekDaysField.onChange(day)}
            />
          ))}
        </div>
      </>
    );
  // The monthly labels are derived from the start: there is no separate field for the day of the
  // month.
  const start = fields.getSavedSchedule().timestamp;
  const weekday = formatMessage(texts[`${getWeekdayName(start)}Short`]);
  // A start on 15 May gives day 15 to the first label. The second always gets day 1 along with the
  // weekday of the start, in line with the first weekday of the month that is sent to the server.
  return (
    <div className="form-columns">
      <IntervalChoice
        {...choose(intervalTypeMonthsField, 'by_day_of_month')}
        interval={interval}
        label={formatMessage(texts.everyNDaysInMonths, { value, day: new Date(start).getDate() })}
      />
      <IntervalChoice
        {...choose(intervalTypeMonthsField, 'by_weekday_in_month')}
        interval={interval}
        label={formatMessage(texts.everyNWeekdaysInMonths, { value, weekday, day: 1 })}
      />
    </div>
  );
});

export const RepeatBlock = observer(function RepeatBlock({ fields }: Props) {
  const formatMessage = useFormatMessage();
  const locale = useLocale();
  const { frequencyField, endTypeField, endDateField } = fields;
  // The summary is made from this schedule, not from the single fields, so it describes the values
  // as they would be saved.
  const { repeat, timestamp } = fields.getSavedSchedule();
  // The select gives back a plain value, and looking it up in the list narrows it to a known
  // frequency, with 'daily' for anything else. The end date sits inside its choice but is disabled
  // by its own field. The summary needs the start beside the rule, hence the merged object, and
  // appears only when the fields allow it.
  return (
    <>
      <Select
        label={formatMessage(texts.frequency)}
        value={frequencyField.getValue()}
        onChange={(chosen) => frequencyField.onChange(FREQUENCIES.find((each) => each === chosen) ?? 'daily')}
      >
        {FREQUENCIES.map((frequency) => (
          <SelectOption key={frequency} value={frequency}>
            {formatMessage(texts[frequency])}
          </SelectOption>
        ))}
      </Select>
      <Group title={texts.whenToRepeat}>
        <WhenToRepeat fields={fields} />
      </Group>
      <Group title={texts.whenToEnd}>
        <div className="form-columns">
          <Choice name="repeat-end" {...choose(endTypeField, 'after_end_date')} label={formatMessage(texts.until)}>
            <DatePicker
              locale={locale}
              label={formatMessage(texts.until)}
              value={endDateField.getValue()}
              disabled={endDateField.hasDisabled()}
              onChange={endDateField.onChange}
            />
          </Choice>
          <Choice name="repeat-end" {...choose(endTypeField, 'forever')} label={formatMessage(texts.forever)} />
        </div>
      </Group>
      {fields.hasAvailableRepeatHint() && (
        <p className="form-hint form-hint--summary">
          {formatRepeatRule({ ...repeat, timestamp }, formatMessage, locale)}
        </p>
      )}
    </>
  );
});
