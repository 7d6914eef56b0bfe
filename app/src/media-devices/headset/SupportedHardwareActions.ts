import { types } from 'mobx-state-tree';

import type { HardwareSyncState } from '../contracts';

/** What the connected headset can do, and whether it is kept in step with the call. */
export const SupportedHardwareActions = types
  .model('SupportedHardwareActions', {
    isMic: false,
    isMicInActiveCallOnly: false,
    isAnswerAnIncomingCall: false,
    isRejectAnIncomingCall: false,
    isEndActiveCall: false,
    isSupportedHardware: false,
    isActiveAutoSync: false,
    /** Product names of the headsets for which the user has switched it off. */
    devicesWithoutAutoSync: types.array(types.string),
    hardwareStatus: types.frozen<'NOT_SYNCED' | 'REQUESTED' | 'SYNCED'>('NOT_SYNCED'),
  })
  .views((self) => ({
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
    setDevicesWithoutAutoSync(productNames: readonly string[]) {
      self.devicesWithoutAutoSync.replace([...productNames]);
    },
  }));
