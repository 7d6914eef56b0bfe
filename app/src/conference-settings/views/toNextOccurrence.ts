import { msPerDay, msPerMinute } from '@pelora/utils';
import { subDays } from 'date-fns';

/**
 * The list of times belongs to the day on which the conference was to end. Where that was after midnight, a time of the
 * evening would be tomorrow's; without a date beside it, the next one is meant.
 */
export function toNextOccurrence(chosen: Date, endBefore: number): Date {
  const dayEarlier = subDays(chosen, 1);
  const isNear = endBefore - Date.now() < msPerDay;
  return isNear && dayEarlier.getTime() > Date.now() + msPerMinute ? dayEarlier : chosen;
}
