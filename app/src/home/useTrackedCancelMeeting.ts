import { useEffect, useState } from 'react';

import type { ConnectionState } from '../connection';
import { runConnectionCommand } from '../shared';

/** Cancels scheduled conferences. The requests that still run when the view goes are aborted. */
export function useTrackedCancelMeeting({ executableActions: { cancelMeeting } }: ConnectionState) {
  const [aborts] = useState(() => new Set<() => void>());
  useEffect(
    () => () => {
      for (const abort of aborts) abort();
      aborts.clear();
    },
    [aborts],
  );

  return function trackedCancelMeeting(parameters: { conference: string }): Promise<void> {
    const { promise, abort } = runConnectionCommand(cancelMeeting, parameters);
    aborts.add(abort);
    return promise.finally(() => aborts.delete(abort));
  };
}
