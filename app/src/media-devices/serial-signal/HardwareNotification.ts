/*
 * Holds the listed serial ports, the chosen port and the on/off switch as observable state. The
 * choice and the list are kept apart, and `activePort` joins them.
 */
import { types, type Instance } from 'mobx-state-tree';

import type { SerialPort } from '../contracts';

export const HardwareNotification = types
  .model('HardwareNotification', {
    isActiveHardwareNotification: false,
    _serialPorts: types.map(types.frozen<SerialPort>()),
    /** Stays when its port disappears. */
    selectedActivePort: types.frozen<SerialPort | undefined>(),
  })
  .views((self) => ({
    get serialPorts(): SerialPort[] {
      return [...self._serialPorts.values()];
    },
    get isEmptySerialPorts(): boolean {
      return self._serialPorts.size === 0;
    },
    // Is undefined while the chosen port is not listed: with `COM3` chosen and only `COM1` listed
    // there is no active port, and it returns once `COM3` is listed.
    get activePort(): SerialPort | undefined {
      return self.selectedActivePort && self._serialPorts.get(self.selectedActivePort.path);
    },
  }))
  .actions((self) => ({
    // Replaces the whole list. The path is the key, so a duplicate collapses into one entry.
    setSerialPorts(ports: readonly SerialPort[]) {
      self._serialPorts.clear();
      for (const { path } of ports) self._serialPorts.set(path, { path });
    },
    setActivePort(path: string) {
      self.selectedActivePort = { path };
    },
    activateHardwareNotification() {
      self.isActiveHardwareNotification = true;
    },
    deactivateHardwareNotification() {
      self.isActiveHardwareNotification = false;
    },
  }));

export type HardwareNotificationInstance = Instance<typeof HardwareNotification>;
