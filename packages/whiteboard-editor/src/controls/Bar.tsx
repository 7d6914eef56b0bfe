import './Bar.css';

import { createBlock, IconButton, type IconButtonProps } from '@pelora/clients-ui';
import type { ReactNode } from 'react';

export const bar = createBlock('whiteboard-bar');

/** A group of controls that floats over the board. */
export function Bar({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className={bar()} role="group" aria-label={label}>
      {children}
    </div>
  );
}

export const Separator = () => <span className={bar.element('separator')} />;

export function BarButton(props: IconButtonProps) {
  return <IconButton size="medium-small" blurAfterClick={false} active={props.pressed} {...props} />;
}

type GlyphProps = { d: string; strokeWidth?: number; fillOpacity?: number };

/** A line drawing on a grid of 24, for what the icon font lacks. */
export function Glyph({ d, strokeWidth = 1.8, fillOpacity = 0 }: GlyphProps) {
  return (
    <svg className={bar.element('glyph')} viewBox="0 0 24 24" aria-hidden>
      <path d={d} strokeWidth={strokeWidth} fillOpacity={fillOpacity} />
    </svg>
  );
}
