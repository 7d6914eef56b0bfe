/*
 * Stands in for the keyboard in tests. Setting a handler adds a registration and returns its
 * removal, and `press` looks the newest one up by key. Without a handler for the key a press does
 * nothing.
 */
import type { KernelKeyboard } from '../application/facade/ports';
import type { KeyHandler } from '../keyboard';

/** For tests: `press` runs the newest handler of a key, named as in "setEscapeNextAction". */
export function createFakeKeyboard() {
  let registrations: { key: string; handler: KeyHandler }[] = [];
  const set = (key: string) => (handler: KeyHandler) => {
    const registration = { key, handler };
    registrations.push(registration);
    return () => {
      // Compares the registration and not the handler, so a handler set twice is removed once per
      // call.
      registrations = registrations.filter((kept) => kept !== registration);
    };
  };
  const keyboard: KernelKeyboard = {
    setEscapeNextAction: set('Escape'),
    setKeyAltFUpNextAction: set('KeyAltFUp'),
    setKeyAltHUpNextAction: set('KeyAltHUp'),
  };
  return {
    ...keyboard,
    press: (wanted: string) => registrations.findLast(({ key }) => key === wanted)?.handler({} as KeyboardEvent),
    // Must be a getter: a removal replaces the array, and a plain value would stay at 0.
    get size() {
      return registrations.length;
    },
  };
}
