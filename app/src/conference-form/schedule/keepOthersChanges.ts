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
  // Days that others have added to the same rule fit it, whatever else of it the user has changed.
  const hasSameRule = RULE.every((name) => name === 'weekDays' || !(name in changes));
  if (hasSameRule && present.weekDays && loaded.weekDays && schedule.weekDays) {
    const weekDays = applyListChange(present.weekDays, loaded.weekDays, schedule.weekDays);
    // Two who each take one of two days away would leave none.
    if (weekDays.length > 0) merged.weekDays = weekDays;
  }
  return merged;
}
