/*
 * Maps the headset actions to their targets. Binding, unbinding and display updates go to the
 * interaction service, which tells callers apart by owner; the two auto-sync actions merely set a
 * flag in the store and don't touch the device themselves.
 */
import type { HeadsetActions } from '../contracts';
import { syncAction, type ActionFactories } from '../store/defineAction';

export const headsetActions: ActionFactories<HeadsetActions> = {
  bindHardwareCommands: syncAction(({ services }, binding) => services.hardwareInteractionService.bind(binding)),
  unbindHardwareCommands: syncAction(({ services }, owner) => services.hardwareInteractionService.unbind(owner)),
  updateHardwareDisplay: syncAction(({ services }, update) => services.hardwareInteractionService.update(update)),
  enableHardwareAutoSync: syncAction(({ instance }) => instance.userMedia.supportedHardwareActions.setAutoSync(true)),
  disableHardwareAutoSync: syncAction(({ instance }) => instance.userMedia.supportedHardwareActions.setAutoSync(false)),
};
