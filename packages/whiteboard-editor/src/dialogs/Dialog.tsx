/*
 * Provides the frame that the editor's dialogs share: backdrop, heading, close button, content and
 * optional actions. On opening it takes the focus, while open it keeps Tab within the box, and on
 * closing it gives the focus back. The owner decides whether it is rendered; the frame only asks
 * to be closed through `onClose`.
 */
import './Dialog.css';

import { createBlock, IconButton } from '@pelora/clients-ui';
import { type KeyboardEvent, type ReactNode, useId, useLayoutEffect, useRef } from 'react';

import { useTexts } from '../context';

export const dialog = createBlock('whiteboard-dialog');

type DialogProps = {
  title: string;
  /** Interrupts the user, and lies above the other dialogs. */
  isAlert?: boolean;
  actions?: ReactNode;
  children: ReactNode;
  onClose: () => void;
};

/**
 * Steps in only at the edge and leaves other moves to the browser. Tab on the last stop goes to
 * the first, Shift+Tab on the first goes to the last.
 */
function keepTabInside(event: KeyboardEvent<HTMLElement>) {
  // Collected at each key press, because the content may change and buttons may become disabled
  // while the dialog is open.
  const stops = [...event.currentTarget.querySelectorAll<HTMLElement>('button:enabled, input:enabled, [tabindex="0"]')];
  const [edge, otherEdge] = event.shiftKey ? [stops[0], stops.at(-1)] : [stops.at(-1), stops[0]];
  // The box itself may hold the focus, though it is not among the stops. Shift+Tab from there
  // would leave the dialog, so it goes to the last stop as well.
  if (event.target !== edge && !(event.shiftKey && event.target === event.currentTarget)) return;
  event.preventDefault();
  otherEdge?.focus();
}

/** Covers the editor and nothing else: the call around it stays within reach. */
export function Dialog({ title, isAlert = false, actions, children, onClose }: DialogProps) {
  const text = useTexts();
  const titleId = useId();
  const box = useRef<HTMLDivElement>(null);

  // Runs once, on mounting. The opener has to be read before the focus moves, or there would be
  // nothing to return to.
  useLayoutEffect(() => {
    const opener = document.activeElement;
    const editor = box.current?.closest('.whiteboard-editor');
    // An error that comes by itself must not take the keys from somebody who is typing beside the board.
    const isTypingOutside = opener?.matches('input, textarea, [contenteditable]') && !editor?.contains(opener);
    // Without a cleanup, closing leaves the focus alone too.
    if (isTypingOutside) return undefined;
    // A text field is preferred so that typing can start at once. Otherwise the box takes the
    // focus, which its `tabIndex` of -1 allows.
    (box.current?.querySelector<HTMLElement>('input[type="text"]') ?? box.current)?.focus({ preventScroll: true });
    return () => {
      if (opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    };
  }, []);

  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    if (event.key === 'Tab') keepTabInside(event);
    // Keeps these keys from handlers further up, which might act on the board. Enter still presses
    // the focused button, since its default action is not prevented.
    if (event.key === 'Escape' || event.key === 'Enter') event.stopPropagation();
    if (event.key === 'Escape') onClose();
  };

  return (
    <div className={dialog({ alert: isAlert })}>
      <div className={dialog.element('backdrop')} onClick={onClose} />
      <div
        ref={box}
        className={dialog.element('box')}
        role={isAlert ? 'alertdialog' : 'dialog'}
        aria-labelledby={titleId}
        tabIndex={-1}
        onKeyDown={onKeyDown}
      >
        <div className={dialog.element('head')}>
          <h2 id={titleId} className={dialog.element('title')}>
            {title}
          </h2>
          <IconButton
            icon="close"
            size="medium-small"
            title={text('buttons.close')}
            blurAfterClick={false}
            onClick={onClose}
          />
        </div>
        <div className={dialog.element('content')}>{children}</div>
        {actions && <div className={dialog.element('actions')}>{actions}</div>}
      </div>
    </div>
  );
}
