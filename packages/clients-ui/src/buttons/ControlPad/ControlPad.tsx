/*
 * Renders a titled pad and the items that belong in it. Both use the same block for their class
 * names, and an item's place follows from its order among the children.
 */
import './ControlPad.css';

import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import { Fab, type FabProps } from '../Fab/Fab';

/**
 * Colour and shape are left out on purpose of the type: each item sets them itself, so a pad looks
 * uniform.
 */
export type ControlPadItemProps = Pick<FabProps, 'icon' | 'title' | 'disabled' | 'onClick'>;

const block = createBlock('control-pad');

/** A titled grid of three columns, for eight directions around a middle. */
export function ControlPad({ title, children }: { title?: ReactNode; children?: ReactNode }) {
  return (
    <div className={block()}>
      <div className={block.element('title')}>{title}</div>
      <div className={block.element('pad')}>{children}</div>
    </div>
  );
}

export function ControlPadItem({ icon, title, disabled, onClick }: ControlPadItemProps) {
  return (
    <div className={block.element('item')}>
      <Fab color="hint" shape="rounded-square" icon={icon} title={title} disabled={disabled} onClick={onClick} />
    </div>
  );
}
