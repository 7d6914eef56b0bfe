import type { DeviceNotice } from '../core/notifications';
import type { SystemDevice } from './SystemDeviceList';

/** How one kind of device stood before a new list came. */
export type PreviousChoice = {
  candidates: readonly SystemDevice[];
  deviceId: string | undefined;
  deviceLabel: string | undefined;
  selectedLabel: string | undefined;
};

/** The preferred device, else the one used last, else the first. Of two that share a label only the one in use matches. */
export function findDefaultDevice(
  devices: readonly SystemDevice[],
  { selectedLabel, deviceLabel, deviceId }: PreviousChoice,
): SystemDevice | undefined {
  const findByLabel = (label: string | undefined) => {
    const matches = label ? devices.filter((device) => device.label === label) : [];
    const match = matches.length === 1 ? matches[0] : matches.find((device) => device.deviceId === deviceId);
    return match?.deviceId ? match : undefined;
  };
  const device = findByLabel(selectedLabel) ?? findByLabel(deviceLabel) ?? devices[0];
  return device?.deviceId ? device : undefined;
}

/** The chosen device has gone, the preferred one is back, or there was none and now there is one. */
export function hasToReselectDevice(
  previous: PreviousChoice,
  current: Pick<PreviousChoice, 'candidates' | 'deviceId'>,
): boolean {
  const arrivals = current.candidates.filter(({ label }) => !previous.candidates.some((old) => old.label === label));
  if (!previous.deviceId) return arrivals.length > 0;
  return !current.deviceId || arrivals.some(({ label }) => label === previous.selectedLabel);
}

/** What the user is told of a choice: nothing when the device is the same as before. */
export function describeChoice(chosen: SystemDevice | undefined, previous: PreviousChoice): DeviceNotice | undefined {
  if (chosen)
    return chosen.label === previous.deviceLabel ? undefined : { kind: 'selected', deviceLabel: chosen.label };
  const missed = previous.deviceLabel || previous.selectedLabel;
  return missed ? { kind: 'removed', deviceLabel: missed } : { kind: 'notAvailable' };
}
