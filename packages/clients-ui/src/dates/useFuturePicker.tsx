import { shift } from '@floating-ui/react';
import { useMemo, useState } from 'react';
import type { DatePickerProps } from 'react-datepicker';

import { CalendarHeader } from './DatePickerFrame/CalendarHeader';
import { isAfterNowPlus } from './futureTimes';

/** Rather over its field than out of the window, where the months could not be turned. */
const popperModifiers = [shift({ crossAxis: true })];

type FuturePickerOptions = { locale?: string; label?: string; deltaMinEnabledTime: number };

/**
 * What all pickers have in common: they offer the future alone, and speak the language of `locale`. The picker itself gets
 * no locale, because a date must come back from its text.
 */
export function useFuturePicker({ locale: givenLocale, label, deltaMinEnabledTime }: FuturePickerOptions) {
  const locale = givenLocale || undefined;
  // When the calendar opens on another day than it was made, that day counts.
  const [openedAt, setOpenedAt] = useState(() => new Date());
  const filterTime = useMemo(() => isAfterNowPlus(deltaMinEnabledTime), [deltaMinEnabledTime]);
  return {
    minDate: openedAt,
    filterTime,
    onCalendarOpen: () => setOpenedAt(new Date()),
    calendarStartDay: locale?.startsWith('en') ? 0 : 1,
    renderCustomHeader: (header) => <CalendarHeader {...header} locale={locale} />,
    renderCustomDayName: ({ day }) => day.toLocaleDateString(locale, { weekday: 'short' }),
    timeCaption: label,
    showTimeCaption: false,
    showPopperArrow: false,
    popperPlacement: 'bottom-start',
    popperModifiers,
    portalId: 'portals-root',
  } satisfies DatePickerProps;
}
