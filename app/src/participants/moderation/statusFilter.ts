/**
 * Holds the filter over active and disconnected participants as one of three values, so that a
 * filter showing nobody can't be expressed.
 */
export const STATUS_ALL = 'STATUS_ALL';
export const STATUS_ACTIVE = 'STATUS_ACTIVE';
export const STATUS_DISCONNECTED = 'STATUS_DISCONNECTED';

export type PresenceStatus = typeof STATUS_ACTIVE | typeof STATUS_DISCONNECTED;
export type StatusFilter = PresenceStatus | typeof STATUS_ALL;

/**
 * Answers, for a filter, whether each status is on.
 */
export const STATUS_FILTER_VISIBILITY: Record<StatusFilter, Record<PresenceStatus, boolean>> = {
  STATUS_ALL: { STATUS_ACTIVE: true, STATUS_DISCONNECTED: true },
  STATUS_ACTIVE: { STATUS_ACTIVE: true, STATUS_DISCONNECTED: false },
  STATUS_DISCONNECTED: { STATUS_ACTIVE: false, STATUS_DISCONNECTED: true },
};

/** The last status that is on stays on. */
export function toggleStatus(filter: StatusFilter, status: PresenceStatus): StatusFilter {
  // With both on, a click turns the clicked one off: active leaves disconnected alone.
  if (filter === STATUS_ALL) return status === STATUS_ACTIVE ? STATUS_DISCONNECTED : STATUS_ACTIVE;
  // Clicking the status that is off brings both back.
  return filter === status ? filter : STATUS_ALL;
}

export function filterByStatus<Participant extends { isActiveParticipant: boolean }>(
  participants: readonly Participant[],
  filter: StatusFilter,
): readonly Participant[] {
  // The same array comes back, not a copy.
  if (filter === STATUS_ALL) return participants;
  return participants.filter(({ isActiveParticipant }) => isActiveParticipant === (filter === STATUS_ACTIVE));
}
