import './DatePickerFrame.css';

import type { ReactNode } from 'react';

/** Holds a picker. Its stylesheet is also that of the calendar and of the list of times. */
export function DatePickerFrame({ children }: { children?: ReactNode }) {
  return <div className="date-picker">{children}</div>;
}
