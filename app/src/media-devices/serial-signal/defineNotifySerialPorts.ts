/*
 * Fetches the ports once, then follows the source's changes, and writes each list into the store.
 * A reaction on the store passes the active port to the signaller, or drops it when the
 * notification is switched off.
 */
import { createFeatureLogger } from '@pelora/features';
import { watchReaction } from '@pelora/framework';

import type { SerialPort, SerialSignalSource } from '../contracts';
import type { HardwareNotificationInstance } from './HardwareNotification';
import { resolveNotifySerialPort } from './resolveNotifySerialPort';

const log = createFeatureLogger('defineNotifySerialPorts');

/** Keeps the list of ports, and signals on the chosen one while that is listed. Returns the end of both. */
export function defineNotifySerialPorts({
  hardwareNotificationStore: store,
  ...source
}: SerialSignalSource & { hardwareNotificationStore: HardwareNotificationInstance }): () => Promise<void> {
  const signaller = resolveNotifySerialPort(source);
  let isAlive = true;
  let listening: { unsubscribe: (() => void) | undefined } | undefined;
  let stopWatching: (() => void) | undefined;

  function update(ports: readonly SerialPort[]): void {
    if (!isAlive) return;
    log('update serial ports', ports);
    store.setSerialPorts(ports);
  }

  async function begin(): Promise<void> {
    update(await source.getSerialPorts());
    // The end may have come during the fetch. Going on would start a listener and a reaction that
    // nothing stops any more.
    if (!isAlive) return;
    listening = { unsubscribe: source.onChangeSerialPorts(update) };
    stopWatching = watchReaction(
      () => (store.isActiveHardwareNotification ? store.activePort : undefined),
      (port) => {
        // The old watch stops synchronously, before `subscribe` overwrites its handle, so a change
        // of port never leaves two watches.
        void signaller.unsubscribe();
        if (port) signaller.subscribe(port);
      },
      { fireImmediately: true },
    );
  }

  const beginning = begin().catch((error: unknown) => log('Error getting serial ports', error));

  return async () => {
    // Set first, so a list that arrives during the ending is ignored.
    isAlive = false;
    stopWatching?.();
    listening?.unsubscribe?.();
    await Promise.all([signaller.unsubscribe(), beginning]);
    if (listening && !listening.unsubscribe) throw new Error('Serial ports source has no unsubscribe');
  };
}
