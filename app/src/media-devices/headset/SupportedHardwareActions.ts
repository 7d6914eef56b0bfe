/*
 * Holds what the connected headset can do, how far its connection has come and which headsets the
 * user has switched off. Status and capability flags belong together: SYNCED brings the flags of
 * the device found and NOT_SYNCED clears them, each within one action, so observers never see one
 * without the other. REQUESTED leaves the flags as they are. Readers get all of it flattened into
 * one plain object.
 */
import { types } from 'mobx-state-tree';

import type { SupportedActions } from '@pelora/hardware-connector';

import type { HardwareSyncState } from '../contracts';

/**
 * Used twice: as the defaults of the model and as the values written back on a reset. A flag added
 * here is therefore both declared and cleared.
 */
const NO_ACTIONS: SupportedActions = {
  isMic: false,
  isMicInActiveCallOnly: false,
  isAnswerAnIncomingCall: false,
  isRejectAnIncomingCall: false,
  isEndActiveCall: false,
};

/** What the connected headset can do, and whether it is kept in step with the call. */
export const SupportedHardwareActions = types
  .model('SupportedHardwareActions', {
    ...NO_ACTIONS,
    isSupportedHardware: false,
    isActiveAutoSync: false,
    /** Product names of the headsets for which the user has switched it off. */
    devicesWithoutAutoSync: types.array(types.string),
    hardwareStatus: types.frozen<'NOT_SYNCED' | 'REQUESTED' | 'SYNCED'>('NOT_SYNCED'),
  })
  .views((self) => ({
    hasDeviceWithoutAutoSync(productName: string): boolean {
      return self.devicesWithoutAutoSync.includes(productName);
    },
    // The list is copied, so a caller never holds the observable array. The last three flags
    // derive from the one status, so exactly one of them is true.
    get hardwareSyncState(): HardwareSyncState {
      return {
        devicesWithoutAutoSync: [...self.devicesWithoutAutoSync],
        isActiveAutoSync: self.isActiveAutoSync,
        isAnswerAnIncomingCall: self.isAnswerAnIncomingCall,
        isEndActiveCall: self.isEndActiveCall,
        isMic: self.isMic,
        isMicInActiveCallOnly: self.isMicInActiveCallOnly,
        isRejectAnIncomingCall: self.isRejectAnIncomingCall,
        isSupportedHardware: self.isSupportedHardware,
        isNotSyncedHardware: self.hardwareStatus === 'NOT_SYNCED',
        isRequestedHardware: self.hardwareStatus === 'REQUESTED',
        isSyncedHardware: self.hardwareStatus === 'SYNCED',
      };
    },
  }))
  .actions((self) => ({
    setAutoSync(isActive: boolean) {
      self.isActiveAutoSync = isActive;
    },
    // Appends without looking for an earlier entry. enableAutoSyncForDevice filters out every
    // entry of that name, so repeated ones go together.
    disableAutoSyncForDevice(productName: string) {
      self.devicesWithoutAutoSync.push(productName);
    },
    enableAutoSyncForDevice(productName: string) {
      this.setDevicesWithoutAutoSync(self.devicesWithoutAutoSync.filter((name) => name !== productName));
    },
    setSupportedHardware(isSupported: boolean) {
      self.isSupportedHardware = isSupported;
    },
    setRequestedHardware() {
      self.hardwareStatus = 'REQUESTED';
    },
    setSyncedHardwareWithSupportedActions(actions: SupportedActions) {
      Object.assign(self, actions, { hardwareStatus: 'SYNCED' });
    },
    setNotSyncedHardwareWithResetSupportedActions() {
      Object.assign(self, NO_ACTIONS, { hardwareStatus: 'NOT_SYNCED' });
    },
    setDevicesWithoutAutoSync(productNames: readonly string[]) {
      self.devicesWithoutAutoSync.replace([...productNames]);
    },
  }));
