import './RowWithHelp.css';

import { HelpPopover, type HelpPopoverProps } from '@pelora/clients-ui';
import type { ReactNode } from 'react';

/** A control whose question mark lines up with those of the switches around it. */
export function RowWithHelp({ children, ...help }: HelpPopoverProps & { children: ReactNode }) {
  return (
    <div className="row-with-help">
      <div>{children}</div>
      <HelpPopover {...help} />
    </div>
  );
}
