/*
 * Shows three pictures to choose from, kept by title in one state: a plain one, one with a button
 * on it, and a disabled one with a visible label.
 */
import { useState } from 'react';

import { Fab } from '../../buttons/Fab/Fab';
import { Image } from '../../cards/Image/Image';
import { RadioImage } from './RadioImage';

/**
 * The encoding is needed because the percent signs and angle brackets of the markup could not
 * stand in a data address as they are.
 */
const picture = (hue: number) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 9"><rect width="16" height="9" fill="hsl(${hue} 45% 55%)"/><circle cx="12" cy="3" r="1.5" fill="hsl(${hue} 80% 85%)"/><path d="M0 9l5-5 4 4 3-2 4 3z" fill="hsl(${hue} 45% 30%)"/></svg>`,
  )}`;

export function Backgrounds() {
  const [chosen, setChosen] = useState('Lake');
  // The hue falls by 90 with each index: 210, 120, 30. An array is returned without a wrapper, so
  // each outer element needs a key.
  return ['Lake', 'Forest', 'Sunset'].map((title, index) => (
    <div key={title} style={{ width: 160 }}>
      <RadioImage
        name="background"
        title={title}
        label={index === 2 ? title : undefined}
        disabled={index === 2}
        checked={title === chosen}
        actions={index === 1 && <Fab smallest color="light-black" icon="close" title="Remove" />}
        onChange={() => setChosen(title)}
      >
        <Image src={picture(210 - index * 90)} size="responsive" />
      </RadioImage>
    </div>
  ));
}
