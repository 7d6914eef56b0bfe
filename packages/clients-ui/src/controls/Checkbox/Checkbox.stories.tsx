/*
 * Shows labelled checkboxes that can be ticked, in their states and in reversed order.
 */
import { useState } from 'react';

import { CheckboxField, type CheckboxFieldProps } from '../FormFieldRow/CheckboxField';

/**
 * The given checked is only the starting value. The state and its setter come after the spread, so
 * a passed onChange isn't called.
 */
function Example({ checked: initial, ...props }: CheckboxFieldProps) {
  const [checked, setChecked] = useState(initial);
  return (
    <div style={{ width: 240 }}>
      <CheckboxField {...props} checked={checked} onChange={setChecked} />
    </div>
  );
}

export const States = () => (
  <>
    <Example label="Record the conference" />
    <Example label="Record the conference" checked />
    <Example label="Record the conference" disabled />
    <Example label="Record the conference" checked disabled />
  </>
);

export const Reversed = () => (
  <>
    <Example type="reversed" label="Remember me" checked />
    <Example type="reversed" size="compact" label="Remember me" checked />
  </>
);
