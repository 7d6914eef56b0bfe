import { msPerMinute } from '@pelora/utils';

import type { ConferenceEntry } from '../contracts';

const SOON = 5 * msPerMinute;

/** An empty list of schedules counts. */
export const isScheduledConference = ({ schedules, active }: ConferenceEntry): boolean => schedules !== null && !active;

export const isPendingScheduled = (entry: ConferenceEntry): boolean => entry.temporary && isScheduledConference(entry);

export const scheduledStartTime = (entry: ConferenceEntry, now: number): number | undefined =>
  isPendingScheduled(entry) ? entry.schedules?.find(({ date }) => date > now)?.date : undefined;

export const futureStopTime = ({ shutdown, stopTime }: ConferenceEntry, now: number): number | undefined =>
  shutdown && stopTime !== null && stopTime > now ? stopTime : undefined;

export const isStartingSoon = (timeLeft: number): boolean => Math.abs(timeLeft) < SOON;

export function getRowButton(entry: ConferenceEntry, isModerator: boolean): 'call' | 'start' | undefined {
  if (isPendingScheduled(entry)) return undefined;
  return isModerator && !entry.active && entry.schedules === null ? 'start' : 'call';
}
