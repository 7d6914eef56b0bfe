import { useEffect, useEffectEvent } from 'react';

import { PRESSED_BY_ENTER } from './controls';

type KeyHandler = (event: KeyboardEvent) => void;
type SetKeyHandler = (handler: KeyHandler, options?: { priority?: number }) => () => void;

export type KeyboardActionsOptions = {
  /** What shares out the keys of the page. */
  actionsOrchestrator: { setEscapeNextAction: SetKeyHandler; setEnterNextAction: SetKeyHandler };
  options?: {
    priority?: number;
    /** Enter isn't taken from whoever is filling in a field: for a question that comes unasked, beside their work. */
    sparesFields?: boolean;
    /** Without a use of its own, Enter is left to what is behind: for a toast, which covers nothing. */
    passesEnterOn?: boolean;
  };
  onPressEscapeButton?: KeyHandler;
  onPressEnterButton?: KeyHandler;
};

/** Whether Enter already does something where the focus is: it presses a button, say, or sends a message. */
const isEnterTaken = ({ target, defaultPrevented, repeat }: KeyboardEvent) =>
  defaultPrevented ||
  // Still held from the press that may have brought this question up.
  repeat ||
  (target instanceof Element && target.closest(PRESSED_BY_ENTER) !== null);

const isInField = ({ target }: KeyboardEvent) =>
  target instanceof Element && target.closest('input, textarea, select, [contenteditable]') !== null;

/**
 * Takes Escape and Enter for what is on the screen. Whoever has Escape withholds Enter as well: without a handler it
 * confirms nothing, neither here nor behind. Later handlers keep the place. On a focused button, "Cancel" for instance, Enter
 * presses that button and nothing else.
 */
export function useKeyboardActions({
  actionsOrchestrator,
  options: { priority, sparesFields = false, passesEnterOn = false } = {},
  onPressEscapeButton,
  onPressEnterButton,
}: KeyboardActionsOptions): void {
  const onEscape = useEffectEvent((event: KeyboardEvent) => onPressEscapeButton?.(event));
  const onEnter = useEffectEvent((event: KeyboardEvent) => {
    if (!onPressEnterButton || isEnterTaken(event) || (sparesFields && isInField(event))) return;
    // A dialog that closes gives the focus back within this press, which would then press the button that has opened it.
    if (!(event.target instanceof HTMLTextAreaElement)) event.preventDefault();
    onPressEnterButton(event);
  });
  const hasEscape = onPressEscapeButton !== undefined;
  const hasEnter = onPressEnterButton !== undefined || (hasEscape && !passesEnterOn);

  useEffect(
    () => (hasEscape ? actionsOrchestrator.setEscapeNextAction((event) => onEscape(event), { priority }) : undefined),
    [actionsOrchestrator, priority, hasEscape],
  );
  useEffect(
    () => (hasEnter ? actionsOrchestrator.setEnterNextAction((event) => onEnter(event), { priority }) : undefined),
    [actionsOrchestrator, priority, hasEnter],
  );
}
