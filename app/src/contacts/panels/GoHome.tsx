import { useEffect } from 'react';

import type { WithPorts } from '../ports';

/** Stands in for the panel of a contact or a group that is gone. */
export function GoHome({ ports: { navigation } }: WithPorts) {
  useEffect(() => navigation.toHome(), [navigation]);
  return null;
}
