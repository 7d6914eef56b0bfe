import { compareShallow, computed } from 'mobx';

import type { ParticipantFields } from '../contracts';

const participantSortWeight = ({ isOnline, isDisconnected, isRegistered, isAnonymous }: ParticipantFields) =>
  (isOnline ? 8 : 0) + (isDisconnected ? 4 : 0) + (isRegistered ? 2 : 0) + (isAnonymous ? 0 : 1);

export const compareParticipantsByPresence = (a: ParticipantFields, b: ParticipantFields): number =>
  participantSortWeight(b) - participantSortWeight(a);

/** Who has waited longest comes first. */
export const compareByRaiseTime = (a: ParticipantFields, b: ParticipantFields): number =>
  a.requestWordTimestampInMilliseconds - b.requestWordTimestampInMilliseconds;

/** A derived list that tells nobody of a poll which left its members alone. */
export function deriveList<Item>(derive: () => readonly Item[]): () => readonly Item[] {
  const list = computed(derive, { equals: compareShallow });
  return () => list.get();
}

export function deriveValue<Value>(derive: () => Value): () => Value {
  const value = computed(derive);
  return () => value.get();
}
