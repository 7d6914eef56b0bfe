import type { ConferencesByRole } from '@pelora/vcs-api';

import type { ConferenceEntry } from '../contracts';
import { isScheduledConference } from './conferenceEntries';

export type ConferencesTab = 'all' | 'moderator' | 'participant';
type ConferenceRow = { entry: ConferenceEntry; isModerator: boolean };
export type ConferencesSection = { title: 'regulars' | 'scheduledConferences' | 'conferences'; rows: ConferenceRow[] };

/** The sections that have rows, in the server's order. Under "all" a permanent conference of one's own stands twice. */
export function getSections({ moderator, participant }: ConferencesByRole, tab: ConferencesTab): ConferencesSection[] {
  const moderated = tab === 'participant' ? [] : moderator.map((entry) => ({ entry, isModerator: true }));
  const attended = tab === 'moderator' ? [] : participant.map((entry) => ({ entry, isModerator: false }));
  const rows = [...moderated, ...attended];
  const sections: ConferencesSection[] = [
    { title: 'regulars', rows: tab === 'all' ? moderated.filter(({ entry }) => !entry.temporary) : [] },
    { title: 'scheduledConferences', rows: rows.filter(({ entry }) => isScheduledConference(entry)) },
    { title: 'conferences', rows: rows.filter(({ entry }) => !isScheduledConference(entry)) },
  ];
  return sections.filter((section) => section.rows.length > 0);
}

/** The role in which the user has all of their conferences, or "all" where there is no such one. */
export function getSoleRole({ moderator, participant }: ConferencesByRole): ConferencesTab {
  if (moderator.length > 0 === participant.length > 0) return 'all';
  return moderator.length > 0 ? 'moderator' : 'participant';
}

/** Whether a moderated conference is still listed, and in the section that it was in. */
export const hasKeptPlace = ({ moderator }: ConferencesByRole, before: ConferenceEntry): boolean =>
  moderator.some(
    (entry) =>
      entry.number === before.number &&
      isScheduledConference(entry) === isScheduledConference(before) &&
      (before.temporary || !entry.temporary),
  );
