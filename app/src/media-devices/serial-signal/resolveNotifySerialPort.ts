import { createFeatureLogger } from '@pelora/features';
import { watchReaction } from '@pelora/framework';

import type { SerialPort, SerialSignalSource } from '../contracts';

const log = createFeatureLogger('resolveNotifySerialPort');

/** Switches the port's device on when a call begins and off when it ends. Subscribing itself sends nothing. */
export function resolveNotifySerialPort(source: SerialSignalSource) {
  const requests = new Set<Promise<void>>();
  let stopWatching: (() => void) | undefined;

  function track(request: Promise<void>): void {
    const tracked: Promise<void> = request
      .catch((error: unknown) => log('serial port request failed', error))
      .finally(() => requests.delete(tracked));
    requests.add(tracked);
  }

  return {
    subscribe({ path }: SerialPort): void {
      stopWatching = watchReaction(
        () => source.hasCallInProgress(),
        (isInCall) => track(isInCall ? source.sendPowerOnToSerialPort({ path }) : source.sendPowerOffToSerialPort()),
      );
    },
    /** Ends at once, and fulfils when the requests under way have settled. */
    async unsubscribe(): Promise<void> {
      stopWatching?.();
      await Promise.all(requests);
    },
  };
}
