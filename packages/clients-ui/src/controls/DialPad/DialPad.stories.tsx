/*
 * Shows a dial pad with its value above the keys, enabled and disabled. A key appends to the
 * value, so 42 becomes 427 after a 7, and the reset empties it.
 */
import { useState } from 'react';

import { DialPad } from './DialPad';
import { DialPadValue } from './DialPadValue';

const KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '*', '0', '#'];

function Example({ disabled }: { disabled?: boolean }) {
  const [value, setValue] = useState('42');
  return (
    <div style={{ width: 240 }}>
      <DialPad buttons={KEYS} disabled={disabled} onClick={(key) => setValue(value + key)}>
        <DialPadValue readOnly disabled={disabled} value={value} resetActionText="Clear" onReset={() => setValue('')} />
      </DialPad>
    </div>
  );
}

export const States = () => (
  <>
    <Example />
    <Example disabled />
  </>
);
