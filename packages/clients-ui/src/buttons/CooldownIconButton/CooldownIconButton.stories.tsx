/*
 * Shows the lock running its full time, since a click sets the value and nothing sets it back.
 */
import { useState } from 'react';

import { CooldownIconButton } from './CooldownIconButton';

export function LocksItself() {
  const [isOn, setIsOn] = useState(false);
  return <CooldownIconButton icon="mic" title="Turn on the microphone" value={isOn} onClick={() => setIsOn(true)} />;
}
