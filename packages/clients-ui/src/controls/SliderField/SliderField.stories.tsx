/*
 * Shows the slider field with a separate title, with icons at both ends, and disabled.
 */
import { useState } from 'react';

import { Icon } from '../../icons/Icon/Icon';
import { SliderField, type SliderFieldProps } from './SliderField';

function Example(props: Omit<SliderFieldProps, 'onChange'>) {
  const [value, setValue] = useState(40);
  // The range stands before the spread, so a story can replace it; value and handler stand after
  // it.
  return (
    <div style={{ width: 280 }}>
      <SliderField min={0} max={100} {...props} value={value} onChange={setValue} />
    </div>
  );
}

export const States = () => (
  <>
    <Example label="Blur: 40%" title="Blur" />
    <Example
      label="Brightness"
      iconLeft={<Icon icon="remove" size="lessened" />}
      iconRight={<Icon icon="add" size="lessened" />}
    />
    <Example label="Contrast" disabled />
  </>
);
