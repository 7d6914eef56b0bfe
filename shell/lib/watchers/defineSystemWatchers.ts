/*
 * Connects the system's state to the page: network and load through two polling checkers, sleep
 * and waking through power events. Changes that can make known host addresses stale also clear the
 * host resolver cache. Both functions return the one that ends their watching, which the caller
 * must keep and call.
 */
import type { Power, ShellWindow } from '@pelora/desktop';
import {
  CHANGE_HIGHLOAD,
  CHANGE_NETWORK_INTERFACES,
  CHANGE_NETWORK_ONLINE_STATUS,
  RESUMED_FROM_SLEEP_MODE,
  SUSPENDED_TO_SLEEP_MODE,
} from '@pelora/shell-bridge';

import { errorToJson } from '../../utils/errorToJson';
import type { ShellLog } from '../../utils/shellLog';
import { sendToPage } from '../sendToPage';
import { HighLoadChecker } from './HighLoadChecker';
import type { ClearHostResolverCache } from './hostResolverCache';
import { NetworkInterfaceChecker } from './NetworkInterfaceChecker';

interface Watched {
  window: ShellWindow;
  clearHostResolverCache: ClearHostResolverCache;
}

interface SystemWatched extends Watched {
  log: Pick<ShellLog, 'info' | 'error'>;
  /**
   * Used only to build the default `networkInterfaceChecker`; a checker that is passed in brings
   * its own.
   */
  isOnline: () => boolean;
  networkInterfaceChecker?: NetworkInterfaceChecker;
  highLoadChecker?: HighLoadChecker;
}

/** Reports the computer's network and load to the page until the returned function is called. */
export function defineSystemWatchers({
  window: { page },
  log,
  isOnline,
  clearHostResolverCache,
  networkInterfaceChecker = new NetworkInterfaceChecker({ isOnline }),
  highLoadChecker = new HighLoadChecker(),
}: SystemWatched): () => void {
  // Not awaited: a first look that fails is reported through `onFail`, and the returned function
  // can end the subscription before that look is done.
  void networkInterfaceChecker.subscribe({
    onInterfacesChanged(interfaces) {
      log.info(`network interfaces changed: ${JSON.stringify(interfaces)}`);
      sendToPage(page, CHANGE_NETWORK_INTERFACES, interfaces);
      clearHostResolverCache('network interfaces changed');
    },
    // Here `isOnline` is the new state and hides the function of the same name.
    onOnlineChanged(isOnline) {
      log.info(`network online status changed: ${isOnline}`);
      sendToPage(page, CHANGE_NETWORK_ONLINE_STATUS, isOnline);
      // Going offline leaves the cache alone; it is cleared on the way back.
      if (isOnline) clearHostResolverCache('network online status changed to online');
    },
    onFail: (error) => log.error(`failed to request active or default network interface: ${errorToJson(error)}`),
  });
  highLoadChecker.subscribe({
    // Sent after every successful look, so the page gets the same value repeatedly.
    onSuccess: (isHighLoad) => sendToPage(page, CHANGE_HIGHLOAD, isHighLoad),
    onFail: (error) => log.error(`failed to check high load: ${errorToJson(error)}`),
  });
  return () => {
    networkInterfaceChecker.unsubscribe();
    highLoadChecker.unsubscribe();
  };
}

/** Tells the page when the computer goes to sleep and wakes up. */
export function defineSleepEvents({
  power,
  window: { page },
  clearHostResolverCache,
}: Watched & { power: Power }): () => void {
  const removals = [
    power.on('suspend', () => sendToPage(page, SUSPENDED_TO_SLEEP_MODE)),
    power.on('resume', () => {
      // The clearing is started before the page is told, but the message doesn't wait for it to
      // finish.
      clearHostResolverCache('resume from sleep mode');
      sendToPage(page, RESUMED_FROM_SLEEP_MODE);
    }),
  ];
  return () => {
    for (const remove of removals) remove();
  };
}
