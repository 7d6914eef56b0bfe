/*
 * Shows an open item with two more inside, its state kept by the story.
 */
import { useState } from 'react';

import { AccordionSimpleExpandable } from './AccordionSimple';

/**
 * The inner items get no `isOpen` and stay closed when clicked.
 */
export function Unfolding() {
  const [isOpen, setIsOpen] = useState(true);
  return (
    <div style={{ width: 280 }}>
      <AccordionSimpleExpandable title="Sales" subtitle="SL" isOpen={isOpen} onClick={() => setIsOpen(!isOpen)}>
        <AccordionSimpleExpandable title="Europe" subtitle="EU" onClickLink={() => {}} />
        <AccordionSimpleExpandable title="Asia" />
      </AccordionSimpleExpandable>
    </div>
  );
}
