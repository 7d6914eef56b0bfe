/*
 * Shows cards for choosing a source, in a scrolling area. The chosen card is kept by its label,
 * which also serves as React key, so the labels have to differ even where the icons are the same.
 */
import { useState } from 'react';

import { Icon } from '../../icons/Icon/Icon';
import { RadioCard, RadioCardScrollContent } from './RadioCard';

const WINDOWS = [
  { label: 'Screen 1', icon: 'desktop_windows' },
  { label: 'Budget for the coming year, third draft with remarks.xlsx', icon: 'table_chart' },
  { label: 'Slides', icon: 'slideshow' },
  { label: 'Locked window', icon: 'lock', disabled: true },
  { label: 'Screen 2', icon: 'desktop_windows' },
];

/**
 * Five cards in three columns make two rows inside a box 200 pixels high. `title` repeats the
 * label so that the whole text of a long one can still be read.
 */
export function Sources() {
  const [chosen, setChosen] = useState('Screen 1');
  return (
    <div style={{ width: 520, height: 200 }}>
      <RadioCardScrollContent>
        <div style={{ display: 'grid', gridTemplateColumns: 'repeat(3, 1fr)', gap: 8 }}>
          {WINDOWS.map(({ label, icon, disabled }) => (
            <RadioCard
              key={label}
              name="source"
              label={label}
              title={label}
              disabled={disabled}
              checked={label === chosen}
              onChange={() => setChosen(label)}
            >
              <Icon icon={icon} size="medium" color="gray" />
            </RadioCard>
          ))}
        </div>
      </RadioCardScrollContent>
    </div>
  );
}
