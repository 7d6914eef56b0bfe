import { pickChanges } from '@pelora/framework';
import { applyListChange } from '@pelora/utils';
import type { ConferenceSchedule } from '@pelora/vcs-api';

type Schedule = Partial<ConferenceSchedule>;

type Versions = {
  /** As the user has left it. */
  chosen: Schedule;
  /** As the form has shown it at first, and as the user had left it at each save that may have been stored. */
  known: Schedule[];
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
function mergeWeekDays(present: Days, chosen: Days, known: Days[]): number[] {
  const [loaded = []] = known;
  const hasMoved = loaded.some((day) => !chosen.includes(day));
  const haveOthersMoved = loaded.some((day) => !present.includes(day) && known.every((days) => days.includes(day)));
  if (hasMoved && haveOthersMoved) return [...chosen];
  return known.reduce<number[]>((days, before) => applyListChange(days, before, chosen), [...present]);
}

/** Puts into `schedule`, which is to be sent, what others have changed since it was loaded and the user hasn't touched. */
export function keepOthersChanges(schedule: Schedule, { chosen, known, loaded, present }: Versions): Schedule {
  if (!loaded || !present) return schedule;
  const touched = pickChanges(chosen, ...known);
  const own = new Set([
    ...Object.keys(touched),
    ...INSEPARABLE.filter((names) => names.some((name) => name in touched)).flat(),
  ]);
  const changes = pickChanges(present, loaded);
  const others = Object.entries(changes).filter(([name]) => !own.has(name));
  const merged: Schedule = { ...schedule, ...Object.fromEntries(others) };
  // Days that others have given the same rule fit it, whatever else of it the user has changed.
  const isKnown = (name: keyof ConferenceSchedule) => known.some((state) => state[name] === present[name]);
  const hasSameRule = RULE.every((name) => name === 'weekDays' || !(name in changes) || isKnown(name));
  const [chosenDays = [], ...knownDays] = [chosen, ...known].map(({ weekDays = [] }) => weekDays);
  if (hasSameRule && changes.weekDays) merged.weekDays = mergeWeekDays(changes.weekDays, chosenDays, knownDays);
  return merged;
}
