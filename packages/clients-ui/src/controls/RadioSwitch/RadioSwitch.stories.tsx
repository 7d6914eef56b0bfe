/*
 * Shows the switch off, on, and on but disabled. `Example` takes `checked` only as the starting
 * value; afterwards its own state, passed after the spread, decides.
 */
import { useState } from 'react';

import { RadioSwitch, type RadioSwitchProps } from './RadioSwitch';

function Example(props: RadioSwitchProps) {
  const [checked, setChecked] = useState(props.checked);
  return <RadioSwitch labelOff="Louder" labelOn="Quieter" {...props} checked={checked} onChange={setChecked} />;
}

export const States = () => (
  <>
    <Example />
    <Example checked />
    <Example checked disabled />
  </>
);
