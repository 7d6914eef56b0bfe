/*
 * Sets an icon beside its content and reports focus and mouse events to the owner, which has to
 * open the explanation itself.
 */
import './InfoRow.css';

import type { FocusEventHandler, MouseEventHandler, ReactNode } from 'react';

import { createBlock } from '../../className';
import { Icon } from '../../icons/Icon/Icon';

export type InfoRowProps = {
  icon: string;
  /** The text. */
  children?: ReactNode;
  onFocus?: FocusEventHandler<HTMLDivElement>;
  onMouseOver?: MouseEventHandler<HTMLDivElement>;
  onMouseLeave?: MouseEventHandler<HTMLDivElement>;
};

const block = createBlock('info');

/** An icon and a text at which an explanation opens. */
export function InfoRow({ icon, children, ...handlers }: InfoRowProps) {
  // The handlers sit on the outer element, so icon and text count alike. `onMouseOver` bubbles and
  // can fire again between the two, while `onMouseLeave` fires only when the whole row is left.
  return (
    <div className={block()} {...handlers}>
      <div className={block.element('icon')}>
        <Icon icon={icon} size="small" />
      </div>
      <div className={block.element('content')}>{children}</div>
    </div>
  );
}
