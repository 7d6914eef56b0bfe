/*
 * Draws a bar whose content is a real button when there is a click handler and a plain box
 * otherwise.
 */
import './Underline.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { CSSProperties, ReactNode } from 'react';

import { createBlock } from '../../className';

export type UnderlineOrientation = 'horizontal' | 'vertical';
export type UnderlineProps = {
  children?: ReactNode;
  orientation?: UnderlineOrientation;
  /**
   * Lands on the outer element, not on the button inside; a click on the outer element itself
   * doesn't reach `onClick`.
   */
  testid?: string;
  /**
   * Called without the click event.
   */
  onClick?: () => void;
};

type ModifierProps = { orientation: UnderlineOrientation; isClickable: boolean };

const block = createBlock('underline');
const getModifiers = resolveGetBemMods<ModifierProps>({ settings: ['isClickable'], values: ['orientation'] });
/**
 * React's style type doesn't know custom properties, hence the cast. Defined once outside the
 * component, as it doesn't depend on props.
 */
const layer = { '--z-index-underline': 2 } as CSSProperties;

/** A bar along the edge of a panel. With `onClick` it is a button. */
export function Underline({ children, orientation = 'horizontal', testid, onClick }: UnderlineProps) {
  return (
    <div
      className={block(getModifiers({ orientation, isClickable: Boolean(onClick) }))}
      style={layer}
      data-testid={testid}
    >
      {onClick ? (
        <button type="button" className={block.element('content')} onClick={() => onClick()}>
          {children}
        </button>
      ) : (
        <div className={block.element('content')}>{children}</div>
      )}
    </div>
  );
}
