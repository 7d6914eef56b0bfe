/*
 * Puts a repeat rule into words in the user's language. The frequency decides the sentence, the
 * interval decides between its plain and its counted form, and an end date is added as a suffix.
 * Days that the rule doesn't name itself are taken from the start's timestamp.
 */
import { type FormatMessage, uiMessagesDescriptors as texts } from '@pelora/translations';
import { formatShortDate, getWeekdayName } from '@pelora/utils';

import { type ConferenceRepeat, WEEKDAY_NAMES } from './values';

type RepeatRule = Omit<ConferenceRepeat, 'isRepeatEnabled'> & { timestamp: number };

function formatFrequency(rule: RepeatRule, formatMessage: FormatMessage): string {
  const { interval: value, timestamp } = rule;
  // The interval is text, so this compares with '1' and not with a number; '2' picks the wording
  // that names the count.
  const isEach = value === '1';
  if (rule.frequency === 'daily')
    return formatMessage(rule.intervalTypeDays === 'workdays' ? texts.repeatWorkdays : texts.repeatEveryNDay, {
      value,
    });
  if (rule.frequency === 'weekly') {
    // Filtering the full list puts the days in the order of WEEKDAY_NAMES, whatever order they
    // were chosen in.
    const chosen = WEEKDAY_NAMES.filter((day) => rule.weekDays.includes(day));
    if (chosen.length === WEEKDAY_NAMES.length)
      return formatMessage(isEach ? texts.repeatEveryDay : texts.repeatEveryDayInNWeeks, { value });
    const days = chosen.map((day) => formatMessage(texts[`${day}Short`])).join(', ');
    return formatMessage(isEach ? texts.repeatOnSelectedDays : texts.repeatOnSelectedDaysInNWeeks, { days, value });
  }
  if (rule.intervalTypeMonths === 'by_day_of_month') {
    // Read in the local time zone: a start on the 15th there gives day 15.
    const day = new Date(timestamp).getDate();
    return formatMessage(isEach ? texts.repeatOnDayOfMonth : texts.repeatOnDayOfNMonths, { day, value });
  }
  const values = { weekday: getWeekdayName(timestamp), day: 1, value };
  return formatMessage(isEach ? texts.repeatOnFirstWeekdayOfMonth : texts.repeatOnFirstWeekdayOfNMonths, values);
}

/** The rule in one sentence. */
export function formatRepeatRule(rule: RepeatRule, formatMessage: FormatMessage, locale: string): string {
  const frequency = formatFrequency(rule, formatMessage);
  // The rule carries an end date even when it runs forever, so the type has to be asked first.
  if (rule.endType === 'forever') return frequency;
  return `${frequency} ${formatMessage(texts.untilDateSuffix, { endDate: formatShortDate(rule.endDate, locale) })}`;
}
