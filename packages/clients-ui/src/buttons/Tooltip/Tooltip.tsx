import './Tooltip.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import { type ClickHandler, keepWriting } from '../../clicks';
import { useFormatMessage } from '../../translations/TranslationsContext';
import { IconButton } from '../IconButton/IconButton';

export type TooltipProps = {
  children?: ReactNode;
  type?: 'primary';
  nowrap?: boolean;
  /** With it the bubble has a close button. */
  onClose?: ClickHandler;
  /** What the close button is called, if not "Close". */
  closeTitle?: string;
};

const block = createBlock('tooltip');
const getModifiers = resolveGetBemMods<TooltipProps>({ settings: ['nowrap'], values: ['type'] });

function CloseButton({ title, onClick }: { title?: string; onClick: ClickHandler }) {
  const formatMessage = useFormatMessage();
  return (
    <IconButton
      icon="close"
      color="gray"
      size="small"
      title={title ?? formatMessage({ id: 'close' })}
      onClick={onClick}
    />
  );
}

/** A small bubble of text. Where it sits and when it shows is up to the element that holds it. */
export function Tooltip({ children, type, nowrap = true, onClose, closeTitle }: TooltipProps) {
  return (
    <span className={block(getModifiers({ nowrap, type }))}>
      {children}
      {onClose && (
        <span className={block.element('close-button')} onMouseDown={keepWriting}>
          <CloseButton title={closeTitle} onClick={onClose} />
        </span>
      )}
    </span>
  );
}
