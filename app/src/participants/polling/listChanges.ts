/*
 * Tells whether a received list differs from the known one in its size, its numbers or the fields
 * that count.
 */
import type { ParticipantRecord, PurgatoryParticipant } from '@pelora/vcs-api';

import { hasSameState } from '../list/participantFields';

/**
 * With a and b known, an equal [b, a] is no change, but [a, c] is: c isn't found.
 */
const resolveHasListChanged =
  <Entry extends { number: string }>(isSame: (a: Entry, b: Entry) => boolean) =>
  (known: ReadonlyMap<string, Entry>, received: readonly Entry[]): boolean =>
    known.size !== received.length ||
    received.some((entry) => {
      const previous = known.get(entry.number);
      return previous === undefined || !isSame(previous, entry);
    });

/** Another order is no change, and neither is the server's time. */
export const hasParticipantsListChanged = resolveHasListChanged<ParticipantRecord>(
  (a, b) => hasSameState(a, b) && a.registered === b.registered,
);

/**
 * The lookup has already matched the number.
 */
export const hasPurgatoryListChanged = resolveHasListChanged<PurgatoryParticipant>((a, b) => a.name === b.name);
