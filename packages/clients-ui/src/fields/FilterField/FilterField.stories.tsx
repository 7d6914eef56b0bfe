/*
 * Shows the filter field empty, filled, disabled and with a helper text. `Example` keeps the text
 * itself, so typing and clearing work; the given `value` is only where it starts.
 */
import { useState } from 'react';

import { FilterField, type FilterFieldProps } from './FilterField';

function Example({ value = '', ...props }: FilterFieldProps) {
  const [text, setText] = useState(value);
  return (
    <div style={{ width: 260 }}>
      <FilterField {...props} value={text} onChange={setText} />
    </div>
  );
}

export const States = () => (
  <>
    <Example placeholder="Search contacts" />
    <Example placeholder="Search contacts" value="Ann" />
    <Example placeholder="Search contacts" disabled />
    <Example placeholder="Search rooms" value="12" helperText="Enter at least 3 characters" />
  </>
);
