/*
 * Draws the head of a calendar: the month and year on show, between two buttons that step to the
 * months beside it. It keeps no month itself; the picker passes in the month, the two steps and
 * whether each is still possible.
 */
import type { ReactDatePickerCustomHeaderProps } from 'react-datepicker';

import { IconButton } from '../../buttons/IconButton/IconButton';
import { createBlock } from '../../className';
import { useLabels } from '../../translations/labels';

type CalendarHeaderProps = Pick<
  ReactDatePickerCustomHeaderProps,
  'monthDate' | 'decreaseMonth' | 'increaseMonth' | 'prevMonthButtonDisabled' | 'nextMonthButtonDisabled'
> & { locale?: string };

/**
 * The month's name follows `locale`, while the button titles come from `useLabels`.
 */
const block = createBlock('calendar-header');

/** The month of a calendar, between the ways to its neighbours. */
export function CalendarHeader({
  monthDate,
  locale,
  decreaseMonth,
  increaseMonth,
  prevMonthButtonDisabled,
  nextMonthButtonDisabled,
}: CalendarHeaderProps) {
  const labels = useLabels();
  // An undefined `locale` means the default language of the browser. An empty string would make
  // `toLocaleDateString` throw a RangeError, so it must not get here.
  return (
    <div className={block()}>
      <IconButton
        icon="chevron_left"
        size="medium-small"
        title={labels.previousMonth}
        blurAfterClick={false}
        disabled={prevMonthButtonDisabled}
        onClick={decreaseMonth}
      />
      <span className={block.element('month')}>
        {monthDate.toLocaleDateString(locale, { month: 'long', year: 'numeric' })}
      </span>
      <IconButton
        icon="chevron_right"
        size="medium-small"
        title={labels.nextMonth}
        blurAfterClick={false}
        disabled={nextMonthButtonDisabled}
        onClick={increaseMonth}
      />
    </div>
  );
}
