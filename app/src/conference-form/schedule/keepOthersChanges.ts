import { pickChanges } from '@pelora/framework';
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
const INSEPARABLE: (keyof ConferenceSchedule)[][] = [
  ['enabled', 'startDate', 'repeat', 'frequency', 'interval', 'weekDays', 'intervalTypeDays', 'intervalTypeMonths'],
  ['endType', 'endDate'],
];

/** Puts into `schedule`, which is to be sent, what others have changed since it was loaded and the user hasn't touched. */
export function keepOthersChanges(schedule: Schedule, { touched, loaded, present }: Versions): Schedule {
  if (!loaded || !present) return schedule;
  const own = new Set([
    ...Object.keys(touched),
    ...INSEPARABLE.filter((names) => names.some((name) => name in touched)).flat(),
  ]);
  const others = Object.entries(pickChanges(present, loaded)).filter(([name]) => !own.has(name));
  return { ...schedule, ...Object.fromEntries(others) };
}
