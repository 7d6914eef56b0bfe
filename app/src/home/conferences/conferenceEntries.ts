import { msPerMinute, msPerSecond } from '@pelora/utils';
import type { ConferencesByRole } from '@pelora/vcs-api';

import type { ConferenceEntry } from '../contracts';

const SOON = 5 * msPerMinute;

/** An empty list of schedules counts. */
export const isScheduledConference = ({ schedules, active }: ConferenceEntry): boolean => schedules !== null && !active;

export const isPendingScheduled = (entry: ConferenceEntry): boolean => entry.temporary && isScheduledConference(entry);

export const scheduledStartTime = (entry: ConferenceEntry, now: number): number | undefined =>
  isPendingScheduled(entry) ? entry.schedules?.find(({ date }) => date > now)?.date : undefined;

/**
 * In how many ms to look whether a planned conference has begun, or Infinity: shortly after its start, then at growing
 * distances, since the server's clock may be behind. The exact moment is left to chance, or all clients would ask at once.
 */
export function getWaitForStart({ moderator, participant }: ConferencesByRole, now: number): number {
  const planned = [...moderator, ...participant].filter(isScheduledConference);
  const distances = planned.flatMap(({ schedules }) => schedules ?? []).map(({ date }) => Math.abs(date - now));
  return Math.min(...distances) + msPerSecond * (1 + 2 * Math.random());
}

export const futureStopTime = ({ shutdown, stopTime }: ConferenceEntry, now: number): number | undefined =>
  shutdown && stopTime !== null && stopTime > now ? stopTime : undefined;

export const isStartingSoon = (timeLeft: number): boolean => Math.abs(timeLeft) < SOON;

export function getRowButton(entry: ConferenceEntry, isModerator: boolean): 'call' | 'start' | undefined {
  if (isPendingScheduled(entry)) return undefined;
  return isModerator && !entry.active && entry.schedules === null ? 'start' : 'call';
}
