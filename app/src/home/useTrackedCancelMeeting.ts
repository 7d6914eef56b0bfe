import { noop } from '@pelora/utils';
import { useEffect, useState } from 'react';

import { runConnectionCommand } from '../shared';
import type { QuickStartInputs } from './contracts';

/**
 * Cancels scheduled conferences, which deletes them, so it asks first and rejects on a "no". The requests that still run
 * when the view goes are aborted.
 */
export function useTrackedCancelMeeting({ connectionStateStore, notificator }: QuickStartInputs) {
  const { cancelMeeting } = connectionStateStore.executableActions;
  const [aborts] = useState(() => new Set<() => void>());
  useEffect(
    () => () => {
      for (const abort of aborts) abort();
      aborts.clear();
    },
    [aborts],
  );

  return async function trackedCancelMeeting(parameters: { conference: string }, onConfirm = noop): Promise<void> {
    await notificator.confirms.confirmRemoveConference.show();
    onConfirm();
    const { promise, abort } = runConnectionCommand(cancelMeeting, parameters);
    aborts.add(abort);
    await promise.finally(() => aborts.delete(abort));
  };
}
