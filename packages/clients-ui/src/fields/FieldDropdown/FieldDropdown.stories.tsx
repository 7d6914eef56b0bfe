/*
 * Shows the dropdown closed, disabled and open. `Example` keeps the text, so a choice really
 * changes it and marks its button as active.
 */
import { useState } from 'react';

import { Button } from '../../buttons/Button/Button';
import { FieldDropdown, type FieldDropdownProps } from './FieldDropdown';

function Example(props: Partial<FieldDropdownProps>) {
  const [value, setValue] = useState('1:00');
  return (
    <div style={{ width: 240 }}>
      <FieldDropdown label="Duration" {...props} value={value} onChange={setValue}>
        {({ selectAndClose }) =>
          ['0:30', '1:00', '1:30', '2:00'].map((time) => (
            <Button key={time} unelevated active={time === value} onClick={() => selectAndClose(time)}>
              {time}
            </Button>
          ))
        }
      </FieldDropdown>
    </div>
  );
}

export const Closed = () => (
  <>
    <Example />
    <Example disabled />
  </>
);

/**
 * The menu is drawn in a portal and adds no height here, so the box keeps room for it.
 */
export const Open = () => (
  <div style={{ height: 220 }}>
    <Example parentOpen />
  </div>
);
