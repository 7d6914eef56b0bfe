/*
 * Holds the two lists of people in the conference form: participants, as rows keyed by number, and
 * moderators, as bare numbers. Both give their state as sorted numbers, so the order in which
 * people were added makes no difference when states are compared. Presence reports change the rows
 * but not that state.
 */
import { withRememberedState } from '@pelora/framework';
import { types } from 'mobx-state-tree';

import type { ContactStatus } from '../../contacts';
import type { PresenceReport, VisibilityChange } from '../contracts';
import { VisibilityEntriesModel } from '../members/VisibilityEntriesModel';

export const ConferenceFormParticipantStatus = {
  OFFLINE: 'offline',
  REGISTERED: 'registered',
  IN_CALL: 'inCall',
  DND: 'dnd',
} as const;

export type ConferenceFormParticipant = {
  number: string;
  displayName: string;
  watermark: string;
  status: ContactStatus;
};

/**
 * The lower weight comes first: rows that are offline, registered and inCall are shown as inCall,
 * registered, offline.
 */
const STATUS_WEIGHT: Record<ContactStatus, number> = { inCall: 0, dnd: 1, registered: 2, offline: 3 };

/**
 * Works on a copy and compares as text, so '10' comes before '9'. The order has to be stable, not
 * numeric.
 */
const sortNumbers = (numbers: Iterable<string>) => [...numbers].toSorted((one, other) => one.localeCompare(other));

export const ConferenceParticipantsFields = withRememberedState(
  types
    .model('ConferenceParticipantsFields', {
      rows: types.map(types.frozen<ConferenceFormParticipant>()),
      visibility: types.optional(VisibilityEntriesModel, {}),
    })
    .views((self) => ({
      /** Those who can be reached come first. */
      get participants(): ConferenceFormParticipant[] {
        // The sort is stable, so people with the same status keep the order in which they stand in
        // the map.
        return [...self.rows.values()].toSorted((a, b) => STATUS_WEIGHT[a.status] - STATUS_WEIGHT[b.status]);
      },
      get participantsCount() {
        return self.rows.size;
      },
      /** Only who is on the list is saved. */
      get currentState(): { participants: { number: string }[] } {
        return { participants: sortNumbers(self.rows.keys()).map((number) => ({ number })) };
      },
      hasValid: () => true,
    }))
    .actions((self) => ({
      addParticipants(participants: readonly ConferenceFormParticipant[]) {
        // A number already on the list gets the new row in place of the old one, so nobody appears
        // twice.
        for (const participant of participants) self.rows.set(participant.number, participant);
      },
      deleteParticipant(number: string) {
        self.rows.delete(number);
      },
      setStatuses(reports: readonly PresenceReport[]) {
        for (const { number, status } of reports) {
          const row = self.rows.get(number);
          // Reports about people not on the list are dropped, and an equal status causes no
          // change. Rows are frozen, so a new object replaces the old.
          if (row && row.status !== status) self.rows.set(number, { ...row, status });
        }
      },
      markParticipantsVisibility: (change: VisibilityChange) => self.visibility.markVisibility(change),
    }))
    .actions((self) => ({
      /** What is remembered has only numbers, which then stand in for the names. */
      setCurrentState({ participants }: { participants: { number: string }[] }) {
        self.rows.clear();
        // The row is spread last, so a full row keeps its own name and status. A bare number '204'
        // becomes a row named '204' that is offline until a report says otherwise.
        self.addParticipants(
          participants.map((row) => ({ displayName: row.number, watermark: '', status: 'offline', ...row })),
        );
      },
    })),
);

export const ConferenceModeratorsFields = withRememberedState(
  types
    .model('ConferenceModeratorsFields', { numbers: types.array(types.string) })
    .views((self) => ({
      get currentState(): { moderators: string[] } {
        return { moderators: sortNumbers(self.numbers) };
      },
      hasValid: () => true,
    }))
    .actions((self) => ({
      setCurrentState({ moderators }: { moderators: string[] }) {
        self.numbers.replace([...new Set(moderators)]);
      },
      addModerators(numbers: readonly string[]) {
        // The set drops numbers that are already there. Known moderators keep their places and new
        // ones follow.
        self.numbers.replace([...new Set([...self.numbers, ...numbers])]);
      },
      deleteModerator(number: string) {
        self.numbers.remove(number);
      },
    })),
);
