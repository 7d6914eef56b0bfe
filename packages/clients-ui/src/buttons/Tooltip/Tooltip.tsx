import './Tooltip.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import type { ClickHandler } from '../../clicks';
import { IconButton } from '../IconButton/IconButton';

export type TooltipProps = {
  children?: ReactNode;
  type?: 'primary';
  nowrap?: boolean;
  /** With it the bubble has a close button. */
  onClose?: ClickHandler;
  /** What the close button is called. */
  closeTitle?: string;
};

const block = createBlock('tooltip');
const getModifiers = resolveGetBemMods<TooltipProps>({ settings: ['nowrap'], values: ['type'] });

/** A small bubble of text. Where it sits and when it shows is up to the element that holds it. */
export function Tooltip({ children, type, nowrap = true, onClose, closeTitle }: TooltipProps) {
  return (
    <span className={block(getModifiers({ nowrap, type }))}>
      {children}
      {onClose && (
        <span className={block.element('close-button')}>
          <IconButton icon="close" color="gray" size="small" title={closeTitle} onClick={onClose} />
        </span>
      )}
    </span>
  );
}
