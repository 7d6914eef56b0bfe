import './DatePickerFrame.css';

import type { KeyboardEvent, ReactNode } from 'react';

/** The picker takes Escape only while it is open. That press is spent then: a dialog around stays. */
function keepSpentEscape(event: KeyboardEvent) {
  if (event.key === 'Escape' && event.defaultPrevented) event.stopPropagation();
}

/** Holds a picker. Its stylesheet is also that of the calendar and of the list of times. */
export function DatePickerFrame({ children }: { children?: ReactNode }) {
  return (
    <div className="date-picker" onKeyDown={keepSpentEscape}>
      {children}
    </div>
  );
}
