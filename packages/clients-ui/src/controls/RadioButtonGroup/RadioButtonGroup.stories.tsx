/*
 * Shows a group of resolutions with "720p" chosen at first. The state holds the id of the chosen
 * item, and since each item reports its id, `setChosen` can be passed as it is.
 */
import { useState } from 'react';

import { RadioButtonGroup, RadioButtonGroupItem } from './RadioButtonGroup';

const RESOLUTIONS = [
  { id: '360p', title: '360p' },
  { id: '720p', title: '720p', subtitle: 'HD' },
  { id: '1080p', title: '1080p', subtitle: 'Full HD' },
  { id: '4k', title: '2160', subtitle: '4K', disabled: true },
];

export function Resolutions() {
  const [chosen, setChosen] = useState('720p');
  return (
    <RadioButtonGroup title="Resolution">
      {RESOLUTIONS.map((resolution) => (
        <RadioButtonGroupItem
          key={resolution.id}
          {...resolution}
          active={resolution.id === chosen}
          onChange={setChosen}
        />
      ))}
    </RadioButtonGroup>
  );
}
