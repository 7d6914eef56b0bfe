import { useEffect } from 'react';

import type { TourKeys } from '../FeatureTour';

/** While this is there, Enter does nothing. One press too many would call from the dial pad, which the last step shows. */
export function WithheldEnter({ actionsOrchestrator, actionsPriority: priority }: TourKeys) {
  useEffect(
    () => actionsOrchestrator.setEnterNextAction((event) => event.preventDefault(), { priority }),
    [actionsOrchestrator, priority],
  );
  return null;
}
