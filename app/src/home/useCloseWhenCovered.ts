import { reaction } from 'mobx';
import { useEffect, useEffectEvent } from 'react';

import type { QuickStartInputs } from './contracts';

/** A dialog isn't hidden with the screen that has opened it: it would lie over a call that is answered meanwhile. */
export function useCloseWhenCovered({ hasCovered }: Pick<QuickStartInputs, 'hasCovered'>, close: () => void): void {
  const onChange = useEffectEvent((isCovered: boolean) => isCovered && close());
  useEffect(() => reaction(hasCovered, (isCovered) => onChange(isCovered)), [hasCovered]);
}
