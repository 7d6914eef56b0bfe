/*
 * Shows a switch that keeps its state, one that stays checked because no handler changes it, and a
 * disabled one.
 */
import { useState } from 'react';

import { ChannelsVolumeSwitch } from './ChannelsVolumeSwitch';

export const States = () => {
  const [checked, setChecked] = useState(false);
  return (
    <>
      <ChannelsVolumeSwitch title="Louder channel" checked={checked} onChange={setChecked} />
      <ChannelsVolumeSwitch title="Louder channel of the other room" checked />
      <ChannelsVolumeSwitch title="No channels" disabled />
    </>
  );
};
