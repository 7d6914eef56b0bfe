import { getBrowserInfo } from '@pelora/utils';

/** What a key event can stand for: "keyDown" and "keyUp" are all that has no name of its own. */
export const KEY_ACTIONS = [
  'keyDown',
  'keyUp',
  'escape',
  'enter',
  'spaceDown',
  'spaceUp',
  'keyAltAUp',
  'keyAltHUp',
  'keyAltFUp',
  'keyAltLUp',
  'keyAltMUp',
  'keyAltRUp',
  'keyShiftAltGUp',
  'keyCtrlShiftKUp',
  'keyAlt0',
  'keyAlt1',
  'keyAlt2',
  'keyAlt3',
  'keyAlt4',
  'keyAlt9',
  'arrowUpUp',
  'arrowDownUp',
] as const;
export type KeyAction = (typeof KEY_ACTIONS)[number];

const PRESSES: Partial<Record<string, KeyAction>> = {
  Escape: 'escape',
  Enter: 'enter',
  NumpadEnter: 'enter',
  Space: 'spaceDown',
};
const RELEASES_WITH_ALT: Partial<Record<string, KeyAction>> = {
  KeyA: 'keyAltAUp',
  KeyH: 'keyAltHUp',
  KeyF: 'keyAltFUp',
  KeyL: 'keyAltLUp',
  KeyM: 'keyAltMUp',
  KeyR: 'keyAltRUp',
  Digit0: 'keyAlt0',
  Digit1: 'keyAlt1',
  Digit2: 'keyAlt2',
  Digit3: 'keyAlt3',
  Digit4: 'keyAlt4',
  Digit9: 'keyAlt9',
  ArrowUp: 'arrowUpUp',
  ArrowDown: 'arrowDownUp',
};

export type Modifiers = Pick<KeyboardEvent, 'altKey' | 'ctrlKey' | 'shiftKey'>;

/** On a Mac, Alt is how letters such as the Polish "ą" are typed. "Dead" begins one, an accent say. */
const isTypedWithAlt = ({ key, target }: KeyboardEvent) =>
  (key.length === 1 || key === 'Dead') &&
  target instanceof Element &&
  target.matches(':read-write') &&
  getBrowserInfo().isMacOS;

/** What is held for a shortcut, and not to write. */
export function getModifiers(event: KeyboardEvent): Modifiers {
  const { altKey, ctrlKey, shiftKey } = event;
  return { altKey: altKey && !isTypedWithAlt(event), ctrlKey, shiftKey };
}

function resolveRelease(code: string, { altKey, ctrlKey, shiftKey }: Modifiers): KeyAction {
  if (code === 'Space') return 'spaceUp';
  if (code === 'KeyK' && ctrlKey && shiftKey) return 'keyCtrlShiftKUp';
  if (code === 'KeyG' && altKey && shiftKey) return 'keyShiftAltGUp';
  return (altKey && RELEASES_WITH_ALT[code]) || 'keyUp';
}

/**
 * A shortcut is where the keyboard prints its letter. The key's place counts as well, and alone where letters aren't
 * Latin, or where the system has Alt change them.
 */
const getKeyNames = ({ key, code }: KeyboardEvent) =>
  /^[a-z]$/i.test(key) && !getBrowserInfo().isMacOS ? [`Key${key.toUpperCase()}`, code] : [code];

/** `pressedWith` is what was held as the key went down: many let go of Alt before the letter. */
export function resolveKeyAction(event: KeyboardEvent, pressedWith: Modifiers): KeyAction {
  if (event.type === 'keydown') return PRESSES[event.code] ?? 'keyDown';
  const held = [getModifiers(event), pressedWith];
  const actions = getKeyNames(event).flatMap((name) => held.map((modifiers) => resolveRelease(name, modifiers)));
  return actions.find((action) => action !== 'keyUp') ?? 'keyUp';
}

/** Whose handlers may take the action: its own, and those for any key. */
export function getCandidates(action: KeyAction): KeyAction[] {
  const isPress = action === 'keyDown' || Object.values(PRESSES).includes(action);
  return [...new Set<KeyAction>([isPress ? 'keyDown' : 'keyUp', action])];
}

/** Keeps the event from whoever else listens, and a shortcut also from the browser. Typing goes on undisturbed. */
export function swallowKeyEvent(event: KeyboardEvent, action: KeyAction, isHandled: boolean): void {
  switch (action) {
    case 'spaceDown':
    case 'spaceUp':
    case 'arrowUpUp':
    case 'arrowDownUp':
      return;
    case 'keyDown':
    case 'keyUp':
      if (isHandled) event.stopPropagation();
      return;
    case 'escape':
    case 'enter':
      event.stopPropagation();
      return;
    default:
      event.stopPropagation();
      event.preventDefault();
  }
}
