import { DeviceSelect, type DeviceSelectProps, Text } from '@pelora/clients-ui';

import type { DeviceState } from '../media-devices';
import type { WithDevices } from './contracts';

export type DevicesListProps = WithDevices & { withoutLine?: boolean };

export const toDeviceOptions = (devices: readonly DeviceState[]) =>
  devices.map(({ deviceId, readableLabel }) => ({ deviceId, label: readableLabel }));

/** Without a device it shows `hint`. */
export function DevicesList({ hint, selectedId = '', ...select }: DeviceSelectProps & { hint: string }) {
  if (select.items.length === 0) return <Text color="hint">{hint}</Text>;
  return <DeviceSelect {...select} selectedId={selectedId} />;
}
