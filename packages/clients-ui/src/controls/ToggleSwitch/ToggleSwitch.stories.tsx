/*
 * Shows the switch off and on, enabled and disabled.
 */
import { useState } from 'react';

import { ToggleSwitch, type ToggleSwitchProps } from './ToggleSwitch';

/**
 * `checked` is taken out of the props because it only sets the start. Where it is missing the
 * state begins as undefined, which `ToggleSwitch` treats as off.
 */
function Example({ checked: initial, ...props }: Omit<ToggleSwitchProps, 'onChange'>) {
  const [checked, setChecked] = useState(initial);
  return (
    <div style={{ width: 240 }}>
      <ToggleSwitch {...props} checked={checked} onChange={setChecked} />
    </div>
  );
}

export const States = () => (
  <>
    <Example name="echo" label="Echo cancellation" />
    <Example name="noise" label="Noise suppression" checked />
    <Example name="mirror" label="Mirror my picture" disabled />
    <Example name="answer" label="Answer calls by itself" checked disabled />
  </>
);
