import { getPermittedHidDevices, type HidDevice } from './hid';
import { findLightsReport, parseSignalsConfiguration, type SignalsConfiguration } from './signalsConfiguration';
import { extractSupportedDevices, type HeadsetDevice } from './supportedDevices';

export type FoundHeadset = {
  hidDevice: HidDevice;
  signalsConfiguration: SignalsConfiguration;
  deviceConfiguration: HeadsetDevice;
};

/** Finds the headset that a microphone belongs to, among the devices that the user has permitted. */
export async function findSupportedDevice(microphoneLabel: string): Promise<FoundHeadset> {
  const candidates = extractSupportedDevices(microphoneLabel);
  if (candidates.length === 0) throw new Error(`Device ${microphoneLabel} is not supported`);
  for (const hidDevice of await getPermittedHidDevices()) {
    const deviceConfiguration = candidates.find(
      ({ vendorId, productId }) => vendorId === hidDevice.vendorId && productId === hidDevice.productId,
    );
    // One headset shows up as several devices; only one of them has the lights.
    if (deviceConfiguration && findLightsReport(hidDevice.collections))
      return { hidDevice, signalsConfiguration: parseSignalsConfiguration(hidDevice), deviceConfiguration };
  }
  throw new Error('No HID permissions');
}
