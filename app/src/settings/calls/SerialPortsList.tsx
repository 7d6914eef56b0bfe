/*
 * Shows the serial ports and lets the user choose the one for the hardware notification. While the
 * notification is on and nothing has been chosen, an effect picks the first port. A chosen port
 * that is no longer there leaves the select without a selection and adds an error with its path.
 */
import { Select, SelectOption, Text } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';

import type { HardwareNotificationStore, SerialPort } from '../../media-devices';
import { useMessages } from '../../shared';

type SerialPortSelectProps = { ports: SerialPort[]; value: string | undefined; onChange: (path: string) => void };

/**
 * Without a value, the default matches the hidden option, so the select reads as not selected.
 */
function SerialPortSelect({ ports, value = '', onChange }: SerialPortSelectProps) {
  const formatMessage = useMessages();
  return (
    <Select label={formatMessage(texts.port)} value={value} onChange={onChange}>
      <SelectOption hidden value="">
        {formatMessage(texts.notSelected)}
      </SelectOption>
      {ports.map(({ path }) => (
        <SelectOption key={path} value={path}>
          {path}
        </SelectOption>
      ))}
    </Select>
  );
}

export const SerialPortsList = observer(function SerialPortsList({
  hardwareNotification: { state, commands },
}: {
  hardwareNotification: HardwareNotificationStore;
}) {
  const formatMessage = useMessages();
  const { serialPorts, selectedActivePort, activePort } = state;

  // A chosen port that has gone isn't replaced: another one would switch another device.
  const firstChoice = state.isActiveHardwareNotification && !selectedActivePort ? serialPorts[0]?.path : undefined;
  // Runs before the early return below, as hooks must. It depends on the path and not on the port
  // object, so a refreshed list with the same first port doesn't set it again.
  useEffect(() => {
    if (firstChoice !== undefined) commands.setActivePort(firstChoice);
  }, [commands, firstChoice]);

  if (state.isEmptySerialPorts) return <Text color="hint">{formatMessage(texts.serialPortsAreNotAvailable)}</Text>;
  return (
    <>
      <SerialPortSelect ports={serialPorts} value={activePort?.path} onChange={commands.setActivePort} />
      {selectedActivePort && !activePort && (
        <Text color="error">{formatMessage(texts.serialPortIsNotAvailable, { port: selectedActivePort.path })}</Text>
      )}
    </>
  );
});
