/*
 * Draws a tile with its content and, after it, an optional element for actions.
 */
import './WidgetCard.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

/**
 * Split from WidgetCardProps so that getModifiers knows only the props that shape the class name;
 * children, actions and testid stay out of it.
 */
type WidgetCardLook = { backgroundColor?: 'dark' | 'accent'; size?: 'small'; variant?: 'centered' };

export type WidgetCardProps = WidgetCardLook & { children?: ReactNode; actions?: ReactNode; testid?: string };

const block = createBlock('widget-card');
const getModifiers = resolveGetBemMods<WidgetCardLook>({ values: ['backgroundColor', 'size', 'variant'] });

/** A tile of the home screen. */
export function WidgetCard({ children, actions, backgroundColor = 'dark', size, variant, testid }: WidgetCardProps) {
  // Without actions their element is left out, while the content element stays even when empty.
  return (
    <div className={block(getModifiers({ backgroundColor, size, variant }))} data-testid={testid}>
      <div className={block.element('content')}>{children}</div>
      {actions && <div className={block.element('actions')}>{actions}</div>}
    </div>
  );
}
