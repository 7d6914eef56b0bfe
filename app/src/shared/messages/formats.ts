/*
 * Turns counts and account fields into short display texts, with a fixed fallback where there is
 * nothing to show.
 */
import { isValidString } from '@pelora/utils';

const MAX_BADGE_COUNT = 99;

/** A badge whose text is empty isn't drawn. */
export function formatBadgeCount(count: number): string {
  // 99 is still written out, and 100 becomes "99+".
  if (count > MAX_BADGE_COUNT) return `${MAX_BADGE_COUNT}+`;
  return count >= 1 ? String(count) : '';
}

/** "Favourites (3)". */
export function formatCountTitle(title: string, count: number): string {
  return `${title} (${count})`;
}

type Account = { name?: string; isRegisteredUser?: boolean };

export function formatAccountDisplayName({ displayName, name, isRegisteredUser }: Account & { displayName?: string }) {
  if (isValidString(displayName)) return displayName;
  return isRegisteredUser && isValidString(name) ? name : 'n/a';
}

export function formatAccountAddress({
  name,
  sipServerUrl = '',
  isRegisteredUser,
}: Account & { sipServerUrl?: string }) {
  // The name counts only while the account is registered: without that, 1001 at srv reads just
  // "srv".
  if (isRegisteredUser && isValidString(name)) return `${name}@${sipServerUrl}`;
  return isValidString(sipServerUrl) ? sipServerUrl : '-';
}
