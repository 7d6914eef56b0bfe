/*
 * Builds the texts that name a caller or a group call, the latter within a fixed length.
 */
import type { GroupCallCreator } from '../calls';

const MAX_TITLE_LENGTH = 120;
const SEPARATOR = ', ';
const ELLIPSIS = '...';

export function formatCallerName({
  contactName,
  displayName,
  number,
}: {
  contactName?: string;
  displayName?: string;
  number?: string;
}): string | undefined {
  // An empty display name gives way to the number, but an empty contact name would be kept.
  return contactName ?? (displayName || number);
}

export const formatGroupCallCreator = ({ user, displayName }: GroupCallCreator): string =>
  displayName === undefined ? user : `${user} - ${displayName}`;

/** A title that is too long ends after a whole name, if one fits. */
export function formatGroupCallTitle({
  creator,
  participants,
}: {
  creator: GroupCallCreator;
  participants: readonly string[];
}): string {
  const title = [formatGroupCallCreator(creator), ...participants].join(SEPARATOR);
  if (title.length <= MAX_TITLE_LENGTH) return title;
  const room = MAX_TITLE_LENGTH - ELLIPSIS.length;
  // A separator that starts right at 117 isn't inside the slice, hence the separate check. Without
  // any separator the cut falls inside a name.
  const end = title.startsWith(SEPARATOR, room) ? room : title.slice(0, room).lastIndexOf(SEPARATOR);
  return title.slice(0, end < 0 ? room : end) + ELLIPSIS;
}
