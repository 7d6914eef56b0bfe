export { findSupportedDevice, type FoundHeadset } from './findSupportedDevice';
export { HeadsetConnector } from './headsetConnector';
export { HeadsetController, type HeadsetConnectOptions, type HeadsetControllerOptions } from './headsetController';
export { HeadsetEvent, type HeadsetSubscriptions } from './headsetEvents';
export type { HidCollection, HidDevice, HidInputReport } from './hid';
export { getTypeHidSignal, HeadsetSignal } from './hidSignal';
export {
  getOutputSignalsConfiguration,
  parseSignalsConfiguration,
  type SignalsConfiguration,
} from './signalsConfiguration';
export { extractSupportedDevices, type HeadsetDevice, type SupportedActions } from './supportedDevices';
export type { HeadsetDeviceState } from './valueFunctions';
