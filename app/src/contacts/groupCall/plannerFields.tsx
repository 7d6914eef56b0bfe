/*
 * Draws the fields for the start and the length of a planned call. The parent owns both values,
 * and these components propose, correct and pass on. The earliest allowed start is read again as
 * watchSeconds ticks, and an effect moves up a start that has fallen behind it. Both pickers share
 * one timestamp, so a change in either carries the full date and time.
 */
import { DateTimePicker, Icon, Select, SelectOption, useLocale } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import { cutSeconds, getNextStepTick, minutesPerHour, msPerMinute } from '@pelora/utils';
import { useEffect, useEffectEvent, useSyncExternalStore } from 'react';

import { useMessages, watchSeconds } from '../../shared';

const GROUP_CALL_DURATIONS = Array.from({ length: 12 }, (_, index) => String(index + 1));
/** Both in minutes. */
const GROUP_CALL_TIME_STEP = 5;
const GROUP_CALL_MIN_LEAD = 1;

/**
 * Gives a plain number that stays the same within a step. React compares it by value, so a tick
 * redraws the pickers only when it has moved.
 */
const getEarliestStart = () => getNextStepTick({ step: GROUP_CALL_TIME_STEP, delta: GROUP_CALL_MIN_LEAD }).freshDate;

/**
 * At 17:20:45 the seconds are cut and 40 minutes added, which gives 18:00. At 18:00 sharp it adds
 * the full 60 and gives 19:00.
 */
function getNextWholeHour(): number {
  const now = new Date();
  return cutSeconds(now.getTime()) + (minutesPerHour - now.getMinutes()) * msPerMinute;
}

export type GroupCallDateTimePickersProps = { timestamp?: number; setTimestamp: (timestamp: number) => void };

/** Proposes the next whole hour, and moves a start on that the clock has caught up with. */
export function GroupCallDateTimePickers({ timestamp, setTimestamp }: GroupCallDateTimePickersProps) {
  const formatMessage = useMessages();
  const locale = useLocale();
  const earliest = useSyncExternalStore(watchSeconds, getEarliestStart);
  // An effect event sees the latest setTimestamp and earliest without making the effects depend on
  // them. The maximum matters shortly before the hour, when the next whole hour can lie within the
  // lead.
  const setStart = useEffectEvent((start: number) => setTimestamp(Math.max(start, earliest)));
  useEffect(() => {
    if (timestamp !== undefined && timestamp < earliest) setStart(earliest);
  }, [timestamp, earliest]);
  // Runs on each mount and whatever the timestamp is, so showing the pickers again replaces an
  // earlier choice with a new proposal.
  useEffect(() => setStart(getNextWholeHour()), []);

  const common = {
    locale,
    value: timestamp,
    trailing: true,
    // A cleared picker sends null, which is ignored, and the last start stays. A choice that is
    // too early is passed on, and the effect above then corrects it.
    onChange: (date: Date | null) => date && setTimestamp(cutSeconds(date.getTime())),
  };
  return (
    <>
      <DateTimePicker
        {...common}
        dateFormat="d MMMM, yyyy"
        label={formatMessage(messagesDescriptors.date)}
        icon={<Icon icon="event" />}
      />
      <DateTimePicker
        {...common}
        showTimeSelect
        showTimeSelectOnly
        dateFormat="HH:mm"
        timeFormat="HH:mm"
        timeIntervals={GROUP_CALL_TIME_STEP}
        deltaMinEnabledTime={GROUP_CALL_MIN_LEAD * msPerMinute}
        label={formatMessage(messagesDescriptors.timeFromStart)}
        icon={<Icon icon="query_builder" />}
      />
    </>
  );
}

export type GroupCallDurationListProps = { duration: string; setDuration: (hours: string) => void };

export function GroupCallDurationList({ duration, setDuration }: GroupCallDurationListProps) {
  const formatMessage = useMessages();
  return (
    <Select label={formatMessage(messagesDescriptors.conferenceDuration)} value={duration} onChange={setDuration}>
      {GROUP_CALL_DURATIONS.map((value) => (
        <SelectOption key={value} value={value}>
          {formatMessage(messagesDescriptors.hoursUnitWithValue, { value: Number(value) })}
        </SelectOption>
      ))}
    </Select>
  );
}
