import './TitleOverline.css';

import type { ReactNode } from 'react';

/** The title of a section. */
export function TitleOverline({ children }: { children?: ReactNode }) {
  return <div className="title-overline">{children}</div>;
}
