import { Accordion } from '@pelora/clients-ui';
import { type ReactNode, useState } from 'react';

type Props = { label: ReactNode; isCollapsible?: boolean; children: ReactNode };

/** A titled group of controls. It is open whenever it comes onto the screen. */
export function Section({ label, isCollapsible = false, children }: Props) {
  const [isOpen, setIsOpen] = useState(true);
  return (
    <Accordion label={label} active={isOpen} hasOpened={isCollapsible} onClick={() => setIsOpen(!isOpen)}>
      <div className="device-settings__controls">{children}</div>
    </Accordion>
  );
}
