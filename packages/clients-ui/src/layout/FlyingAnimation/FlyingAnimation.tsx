import './FlyingAnimation.css';

import { resolveGetBemMods } from '@pelora/utils';
import { type CSSProperties, type ReactNode, useMemo, useState } from 'react';

import { createBlock } from '../../className';

export type FlyingAnimationProps = {
  children?: ReactNode;
  align?: 'left' | 'center' | 'right' | 'random';
  /** The time to take it away. */
  onAnimationEnd?: () => void;
};

const block = createBlock('flying-animation');
const getModifiers = resolveGetBemMods<FlyingAnimationProps>({ values: ['align'] });

function chooseSide() {
  const random = Math.random();
  if (random < 0.3) return 'left';
  return random < 0.6 ? 'center' : 'right';
}

let lastLane = 0;

/** From 0 to 1. Those that start one after the other lie well apart. */
function takeLane() {
  lastLane = (lastLane + 0.618) % 1;
  return lastLane;
}

/** Lets its children rise once, and fade. Its place is in a `LayoutAnimationFrame`. */
export function FlyingAnimation({ children, align, onAnimationEnd }: FlyingAnimationProps) {
  const side = useMemo(() => (align === 'random' ? chooseSide() : align), [align]);
  const [lane] = useState(takeLane);
  return (
    <div
      className={block(getModifiers({ align: side }))}
      style={{ '--flying-animation-lane': lane } as CSSProperties}
      onAnimationEnd={({ target, currentTarget }) => {
        // Children may have animations of their own.
        if (target === currentTarget) onAnimationEnd?.();
      }}
    >
      {children}
    </div>
  );
}

/** The layer above the workspace in which things fly. */
export function LayoutAnimationFrame({ children }: { children?: ReactNode }) {
  return <div className="layout-animation-frame">{children}</div>;
}

/** A reaction, and below it who it comes from. */
export function ReactionContainer({ children }: { children?: ReactNode }) {
  return <div className="reaction-container">{children}</div>;
}
