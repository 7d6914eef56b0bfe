/*
 * Shows a horizontal, a disabled and a vertical slider, each with a value of its own.
 */
import { useState } from 'react';

import { Slider, type SliderProps } from './Slider';

function Example(props: Omit<SliderProps, 'onChange'>) {
  // The given value only sets the start; after that the state follows the handle.
  const [value, setValue] = useState(props.value);
  return (
    <div style={{ width: props.isVertical ? 40 : 240, height: props.isVertical ? 120 : undefined }}>
      <Slider {...props} value={value} onChange={setValue} />
    </div>
  );
}

export const States = () => (
  <>
    <Example title="Volume" min={0} max={100} value={40} />
    <Example title="Brightness" min={0} max={100} value={70} disabled />
    <Example title="Microphone" min={0} max={100} value={60} isVertical />
  </>
);
