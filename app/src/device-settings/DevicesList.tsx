import { DeviceSelect, type DeviceSelectProps, Text } from '@pelora/clients-ui';
import { useEffect } from 'react';

import type { DeviceState } from '../media-devices';
import type { WithDevices } from './contracts';

export type DevicesListProps = WithDevices & { withoutLine?: boolean };

export const toDeviceOptions = (devices: readonly DeviceState[]) =>
  devices.map(({ deviceId, readableLabel }) => ({ deviceId, label: readableLabel }));

type Props = DeviceSelectProps & WithDevices & { kind: 'audio' | 'video'; hint: string };

/**
 * The microphones or the cameras, as they are when the list opens: not every system tells of a device that was switched on,
 * and the browser may hide them until it has asked the user. Without a device it shows `hint`.
 */
export function DevicesList({ store, kind, hint, selectedId = '', ...select }: Props) {
  const { refreshSystemDevices } = store.executableActions;
  useEffect(() => refreshSystemDevices.execute(kind), [refreshSystemDevices, kind]);
  if (select.items.length === 0) return <Text color="hint">{hint}</Text>;
  return <DeviceSelect {...select} selectedId={selectedId} />;
}
