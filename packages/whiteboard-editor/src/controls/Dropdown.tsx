import './Dropdown.css';

import { createBlock, moveFocusInPanel, useClickOutside } from '@pelora/clients-ui';
import { type FocusEvent, type KeyboardEvent, type ReactNode, useRef, useState } from 'react';

import { bar } from './Bar';

export const dropdown = createBlock('whiteboard-dropdown');

type DropdownProps = {
  label: string;
  /** What the button shows. */
  face: ReactNode;
  side: 'start' | 'end';
  /** Stands in the same bar, before the button. */
  before?: ReactNode;
  /** `close` gives the focus back to the button. */
  children: (close: () => void) => ReactNode;
};

/** A button with a panel below it. Unlike the page's menus it stays inside the editor, and so in the editor's theme. */
export function Dropdown({ label, face, side, before, children }: DropdownProps) {
  const [isOpen, setOpen] = useState(false);
  const root = useRef<HTMLDivElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  const [button, setButton] = useState<HTMLButtonElement | null>(null);
  useClickOutside([root], () => setOpen(false));

  const close = () => {
    setOpen(false);
    button?.focus();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (!panel.current) return;
    if (event.key === 'Escape') {
      event.stopPropagation();
      close();
    } else moveFocusInPanel(event, panel.current);
  };
  const onBlur = ({ currentTarget, relatedTarget }: FocusEvent) => {
    if (relatedTarget && !currentTarget.contains(relatedTarget)) setOpen(false);
  };

  return (
    <div ref={root} className={dropdown({ side }, bar())} onKeyDown={onKeyDown} onBlur={onBlur}>
      {before}
      <button
        ref={setButton}
        type="button"
        className={dropdown.element('button')}
        title={label}
        aria-label={label}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        {face}
      </button>
      {isOpen && (
        <div ref={panel} className={dropdown.element('panel', { side })} role="dialog" aria-label={label}>
          {children(close)}
        </div>
      )}
    </div>
  );
}
