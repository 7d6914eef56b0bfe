/*
 * Wraps the model in a store that exposes read-only getters, commands and one connection to a
 * source of serial ports. `connect` lets the notifier write the list into the model and watch it,
 * and `disconnectCurrent` remembers that connection until its end has settled. `destroy` ends the
 * connection before the model.
 */
import { destroy, isAlive } from 'mobx-state-tree';

import type { HardwareNotificationPreferences, HardwareNotificationStore, SerialPort } from '../contracts';
import { defineNotifySerialPorts } from './defineNotifySerialPorts';
import { HardwareNotification } from './HardwareNotification';

const copyPort = (port: SerialPort | undefined) => port && { path: port.path };

export function createHardwareNotificationStore({
  isActiveHardwareNotification,
  selectedActivePort,
}: Partial<HardwareNotificationPreferences> = {}): HardwareNotificationStore {
  const model = HardwareNotification.create({
    isActiveHardwareNotification,
    selectedActivePort: copyPort(selectedActivePort),
  });
  let disconnectCurrent: (() => Promise<void>) | undefined;

  return {
    state: {
      get isActiveHardwareNotification() {
        return model.isActiveHardwareNotification;
      },
      get selectedActivePort() {
        return copyPort(model.selectedActivePort);
      },
      get serialPorts() {
        return model.serialPorts.map(({ path }) => ({ path }));
      },
      get isEmptySerialPorts() {
        return model.isEmptySerialPorts;
      },
      get activePort() {
        return copyPort(model.activePort);
      },
    },
    commands: {
      activateHardwareNotification: () => model.activateHardwareNotification(),
      deactivateHardwareNotification: () => model.deactivateHardwareNotification(),
      setActivePort: (path) => model.setActivePort(path),
      setSerialPorts: (ports) => model.setSerialPorts(ports),
    },
    // Returns the same shape that the factory accepts. It takes the chosen port, not the active
    // one, so an unplugged device is still remembered.
    getPreferences: () => ({
      isActiveHardwareNotification: model.isActiveHardwareNotification,
      selectedActivePort: copyPort(model.selectedActivePort),
    }),
    connect(source) {
      // `disconnectCurrent` also serves as the sign of a connection, so a second one is refused
      // even while the first is still ending.
      if (!isAlive(model) || disconnectCurrent)
        throw new Error('Hardware notification source is already connected or the store was destroyed');
      const end = defineNotifySerialPorts({ ...source, hardwareNotificationStore: model });
      let ending: Promise<void> | undefined;
      // Repeated calls share one ending. The slot is freed in `finally`, so an end that fails does
      // not block the next connection.
      disconnectCurrent = () => (ending ??= end().finally(() => (disconnectCurrent = undefined)));
      return disconnectCurrent;
    },
    async destroy() {
      try {
        await disconnectCurrent?.();
      } finally {
        // The model goes even when the disconnect rejects, and the check lets `destroy` be called
        // twice.
        if (isAlive(model)) destroy(model);
      }
    },
  };
}
