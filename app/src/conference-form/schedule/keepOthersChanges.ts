import { pickChanges } from '@pelora/framework';
import { applyListChange } from '@pelora/utils';
import type { ConferenceSchedule } from '@pelora/vcs-api';

type Schedule = Partial<ConferenceSchedule>;

type Versions = {
  /** What the user has changed. */
  touched: Schedule;
  /** Both as the server told them: it may leave out a date, or write it in another way than we do. */
  loaded: Schedule | undefined;
  present: Schedule | undefined;
};

/** When it begins, and until when it repeats. Half of one rule with half of another would be a series that nobody wants. */
const RULE: (keyof ConferenceSchedule)[] = [
  'enabled',
  'startDate',
  'repeat',
  'frequency',
  'interval',
  'weekDays',
  'intervalTypeDays',
  'intervalTypeMonths',
];
const INSEPARABLE: (keyof ConferenceSchedule)[][] = [RULE, ['endType', 'endDate']];

type Days = readonly number[];

/** Where both have taken days away, each may have moved the meeting: it would be held on both new days, or on none. */
function mergeWeekDays(present: Days, loaded: Days, chosen: Days): number[] {
  const hasLostDays = (days: Days) => loaded.some((day) => !days.includes(day));
  return hasLostDays(present) && hasLostDays(chosen) ? [...chosen] : applyListChange(present, loaded, chosen);
}

/** Puts into `schedule`, which is to be sent, what others have changed since it was loaded and the user hasn't touched. */
export function keepOthersChanges(schedule: Schedule, { touched, loaded, present }: Versions): Schedule {
  if (!loaded || !present) return schedule;
  const own = new Set([
    ...Object.keys(touched),
    ...INSEPARABLE.filter((names) => names.some((name) => name in touched)).flat(),
  ]);
  const changes = pickChanges(present, loaded);
  const others = Object.entries(changes).filter(([name]) => !own.has(name));
  const merged: Schedule = { ...schedule, ...Object.fromEntries(others) };
  // Days that others have given the same rule fit it, whatever else of it the user has changed.
  const hasSameRule = RULE.every((name) => name === 'weekDays' || !(name in changes));
  if (hasSameRule && changes.weekDays && loaded.weekDays)
    merged.weekDays = mergeWeekDays(changes.weekDays, loaded.weekDays, touched.weekDays ?? loaded.weekDays);
  return merged;
}
