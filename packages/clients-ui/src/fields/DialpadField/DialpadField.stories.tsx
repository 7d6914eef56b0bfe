/*
 * Shows the dial field empty, with a hint and an icon button, disabled, and with a helper text.
 */
import { useState } from 'react';

import { IconButton } from '../../buttons/IconButton/IconButton';
import { DialpadField, type DialpadFieldProps } from './DialpadField';

/**
 * Holds the text, as the field itself doesn't; the `value` passed in is only the start.
 */
function Example(props: DialpadFieldProps) {
  const [value, setValue] = useState(props.value ?? '');
  return (
    <div style={{ width: 260 }}>
      <DialpadField placeholder="Number" {...props} value={value} onChange={setValue} />
    </div>
  );
}

export const States = () => (
  <>
    <Example />
    <Example value="ann.l" hint="ee@example.org" icon={<IconButton icon="clear" size="medium-small" title="Clear" />} />
    <Example value="1024" disabled />
    <Example value="1024" helperText="Weekly meeting" />
  </>
);
