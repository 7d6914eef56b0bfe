const NAMES_FROM_SUNDAY = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'] as const;

/** Of the local day, as a key: not for showing. */
export const getWeekdayName = (timestamp: number) => NAMES_FROM_SUNDAY[new Date(timestamp).getDay()]!;

export const formatShortDate = (timestamp: number, locale: string): string =>
  new Date(timestamp).toLocaleDateString(locale, { day: '2-digit', month: '2-digit', year: 'numeric' });
