import { getAvatarColor } from '@pelora/clients-ui';
import { getInitialsFromName } from '@pelora/utils';

import type { Person } from '../model/people';

export const getInitials = ({ name }: Person): string | undefined =>
  name === undefined ? undefined : getInitialsFromName(name);

/** The colour of the person's disc everywhere else in the client. */
export const getPersonColor = (person: Person): string =>
  `var(--ui-sys-color-person-${getAvatarColor(getInitials(person)) ?? 'gray'})`;
