/** The server counts them from 1. */
export const WEEKDAY_NAMES = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'] as const;
export const FREQUENCIES = ['daily', 'weekly', 'monthly'] as const;
export const END_TYPES = ['forever', 'after_end_date'] as const;
export const DAILY_MODES = ['every_n_days', 'workdays'] as const;
export const MONTHLY_MODES = ['by_day_of_month', 'by_weekday_in_month'] as const;

export type Weekday = (typeof WEEKDAY_NAMES)[number];

export type ConferenceRepeat = {
  isRepeatEnabled: boolean;
  frequency: (typeof FREQUENCIES)[number];
  interval: string;
  endType: (typeof END_TYPES)[number];
  /** A moment of the last local day. */
  endDate: number;
  /** In the order of choosing. */
  weekDays: Weekday[];
  intervalTypeDays: (typeof DAILY_MODES)[number];
  intervalTypeMonths: (typeof MONTHLY_MODES)[number];
};

export type ConferenceSchedule = {
  isEnableSchedule: boolean;
  /** The first start. */
  timestamp: number;
  /** In minutes. */
  duration: string;
  repeat: ConferenceRepeat;
};

/** The server may have no dates. */
export type LoadedSchedule = Omit<ConferenceSchedule, 'timestamp' | 'repeat'> & {
  timestamp?: number;
  /** The day of the first start in the calendar of whoever planned it. */
  startDay?: number;
  repeat: Omit<ConferenceRepeat, 'endDate'> & { endDate?: number };
};
