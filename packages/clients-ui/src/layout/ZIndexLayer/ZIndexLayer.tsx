import './ZIndexLayer.css';

import type { CSSProperties, ReactNode } from 'react';

export type ZIndexLayerProps = { children?: ReactNode; zIndex: number };

/** Lifts its children above what stands beside them. */
export function ZIndexLayer({ children, zIndex }: ZIndexLayerProps) {
  return (
    <div className="z-index" style={{ '--z-index': zIndex } as CSSProperties}>
      {children}
    </div>
  );
}

/** Stays at the top while the rest scrolls. */
export function StickyContainer({ children }: { children?: ReactNode }) {
  return <div className="sticky-container">{children}</div>;
}
