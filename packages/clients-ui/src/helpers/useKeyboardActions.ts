import { useEffect, useEffectEvent } from 'react';

type KeyHandler = (event: KeyboardEvent) => void;
type SetKeyHandler = (handler: KeyHandler, options?: { priority?: number }) => () => void;

export type KeyboardActionsOptions = {
  /** What shares out the keys of the page. */
  actionsOrchestrator: { setEscapeNextAction: SetKeyHandler; setEnterNextAction: SetKeyHandler };
  options?: { priority?: number };
  onPressEscapeButton?: KeyHandler;
  onPressEnterButton?: KeyHandler;
};

/** Takes Escape and Enter for what is on the screen, each while it has a handler. Later handlers keep the place. */
export function useKeyboardActions({
  actionsOrchestrator,
  options: { priority } = {},
  onPressEscapeButton,
  onPressEnterButton,
}: KeyboardActionsOptions): void {
  const onEscape = useEffectEvent((event: KeyboardEvent) => onPressEscapeButton?.(event));
  const onEnter = useEffectEvent((event: KeyboardEvent) => onPressEnterButton?.(event));
  const hasEscape = onPressEscapeButton !== undefined;
  const hasEnter = onPressEnterButton !== undefined;

  useEffect(
    () => (hasEscape ? actionsOrchestrator.setEscapeNextAction((event) => onEscape(event), { priority }) : undefined),
    [actionsOrchestrator, priority, hasEscape],
  );
  useEffect(
    () => (hasEnter ? actionsOrchestrator.setEnterNextAction((event) => onEnter(event), { priority }) : undefined),
    [actionsOrchestrator, priority, hasEnter],
  );
}
