import { isValidString } from '@pelora/utils';

export type GetContactsWithoutUser = <Entry extends { readonly number: string }>(
  entries: readonly Entry[],
) => readonly Entry[];

/** Makes the filter that leaves the user out of a list. */
export const isOwnNumberExcluded =
  (getOwnNumber: () => string | undefined): GetContactsWithoutUser =>
  (entries) => {
    const ownNumber = getOwnNumber();
    return isValidString(ownNumber) ? entries.filter(({ number }) => number !== ownNumber) : entries;
  };
