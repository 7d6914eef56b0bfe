/*
 * Sends made-up key events through a real document and looks at two things: which handler ran, and
 * what was left of the event for other listeners and the browser. Each test makes its keyboard
 * with `create` and its events with `type`. A release counts only after a press that the same
 * keyboard has seen, so most tests type both. Whatever a test adds to the page or replaces in it
 * goes into `ends`, which is run after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';

import {
  createActionOrchestratorsFromDocumentEvents,
  createManagedActionOrchestratorsFromDocumentEvents,
  type KeyboardActionsOrchestrator,
} from './createKeyboardActionsOrchestrator';

const ends: (() => void)[] = [];
// `splice(0)` empties the list as it hands it over, so no end runs again after the next test.
afterEach(() => {
  for (const end of ends.splice(0)) end();
});

function create(isActive?: () => boolean): KeyboardActionsOrchestrator {
  const keyboard = isActive
    ? createManagedActionOrchestratorsFromDocumentEvents({ document, isActive })
    : createActionOrchestratorsFromDocumentEvents();
  // A test may also dispose by itself: the second time finds no listeners or handlers left to
  // remove.
  ends.push(keyboard.dispose);
  return keyboard;
}

/** Types such as "Alt+KeyA up", or "KeyA held" for a repeat. Tells whether the event passed the document, and whether the browser may act on it. */
function type(keys: string, { key, target = document.body }: { key?: string; target?: Element } = {}) {
  const [combination = '', phase] = keys.split(' ');
  const modifiers = combination.split('+');
  // Without `key` the event has an empty one, so the place in `code` alone decides the action.
  const event = new KeyboardEvent(phase === 'up' ? 'keyup' : 'keydown', {
    repeat: phase === 'held',
    key,
    code: modifiers.pop(),
    altKey: modifiers.includes('Alt'),
    ctrlKey: modifiers.includes('Ctrl'),
    shiftKey: modifiers.includes('Shift'),
    bubbles: true,
    cancelable: true,
  });
  // The window comes after the document as an event bubbles, so this is called only if the
  // keyboard didn't stop it there.
  const passed = vi.fn<() => void>();
  window.addEventListener(event.type, passed, { once: true });
  target.dispatchEvent(event);
  // `once` removes the listener only when the event has arrived; after a stopped one it would
  // stay.
  window.removeEventListener(event.type, passed);
  // Gives "passes,default" for an untouched event, "default" for one that was only stopped, and an
  // empty text for one that was stopped and kept from the browser as well.
  return [passed.mock.calls.length > 0 && 'passes', !event.defaultPrevented && 'default'].filter(Boolean).join();
}

test('the newest handler of the highest priority runs alone, and its removal brings back the one below', () => {
  const keyboard = create();
  const log: string[] = [];
  const say = (text: string) => () => void log.push(text);
  const anyKey = say('any key');
  const second = say('second');
  keyboard.setEscapeNextAction(say('first'), { priority: 1 });
  const removeSecond = keyboard.setEscapeNextAction(second, { priority: 1 });
  keyboard.setEscapeNextAction(say('low'));
  type('Escape');
  removeSecond();
  type('Escape');
  // Handlers for any key compete with those for Escape. This one ties with "first" at priority 1
  // and wins as the newer. The lowest priority is asked of Escape's own handlers alone, hence 0
  // from "low".
  keyboard.setKeyDownNextAction(anyKey, { priority: 1 });
  type('Escape');
  expect([keyboard.getMaxPriority('escape'), keyboard.getMinPriority('escape')]).toEqual([1, 0]);
  keyboard.unsetKeyDownNextAction(anyKey);

  // Over the others at their own height, and gone again without touching an ordinary registration of the same handler.
  keyboard.setEscapeNextAction(second);
  // Takes priority 1 from "first", the highest there, and wins as the newest. The ordinary
  // registration of the same handler has priority 0, so once this one is removed "first" runs
  // again.
  keyboard.setEscapeNextPriorityAction(second);
  type('Escape');
  keyboard.unsetEscapeNextPriorityAction(second);
  type('Escape');
  expect(log).toEqual(['second', 'first', 'any key', 'second', 'first']);
  keyboard.unsetEscapeNextAction(second, { priority: 5 });
  expect(keyboard.getMinPriority('escape')).toBe(0);
});

/**
 * Names that end in `NextPriorityAction` don't fit the pattern, so the tables below can't use
 * them.
 */
type SetterName = Extract<keyof KeyboardActionsOrchestrator, `set${string}NextAction`>;

// `free` is what is left without a handler, `handled` with one. Alt+KeyA is taken from the browser
// either way, Escape only stopped either way, and KeyB stopped only if somebody handles it.
// Alt+KeyG without Shift is no shortcut, so it counts as any key.
test.each<[keys: string, setter: SetterName, free: string, handled: string]>([
  ['KeyB', 'setKeyDownNextAction', 'passes,default', 'default'],
  ['Escape', 'setEscapeNextAction', 'default', 'default'],
  ['Shift+NumpadEnter', 'setEnterNextAction', 'default', 'default'],
  ['Space', 'setSpaceDownNextAction', 'passes,default', 'passes,default'],
  ['Space up', 'setSpaceUpNextAction', 'passes,default', 'passes,default'],
  ['Alt+KeyA up', 'setKeyAltAUpNextAction', '', ''],
  ['Alt+Digit9 up', 'setKeyAlt9NextAction', '', ''],
  ['Alt+Shift+KeyG up', 'setKeyShiftAltGUpNextAction', '', ''],
  ['Ctrl+Shift+KeyK up', 'setKeyCtrlShiftKUpNextAction', '', ''],
  ['Alt+ArrowUp up', 'setArrowUpUpNextAction', 'passes,default', 'passes,default'],
  ['Alt+KeyG up', 'setKeyUpNextAction', 'passes,default', 'default'],
  ['Ctrl+KeyK up', 'setKeyUpNextAction', 'passes,default', 'default'],
  ['KeyA up', 'setKeyUpNextAction', 'passes,default', 'default'],
])('%s: what is left of the event', (keys, setter, free, handled) => {
  const keyboard = create();
  const [combination = '', phase] = keys.split(' ');
  // A release is ignored unless its press was seen, so the press goes first.
  const typeAnew = () => {
    if (phase === 'up') type(combination);
    return type(keys);
  };
  expect(typeAnew()).toBe(free);
  const handler = vi.fn<() => void>();
  keyboard[setter](handler);
  expect([typeAnew(), handler.mock.calls.length]).toEqual([handled, 1]);
});

// The modifiers of the press count along with those of the release. A repeat without Alt doesn't
// overwrite them, but a new press does, hence 0 in the third row. In the second row the first
// release uses up the press, so the other one is ignored.
test.each<[setter: SetterName, keys: string, count: number]>([
  ['setKeyAltAUpNextAction', 'Alt+KeyA, KeyA held, KeyA up', 1],
  ['setKeyAltAUpNextAction', 'Alt+KeyA, KeyA up, KeyA up', 1],
  ['setKeyAltAUpNextAction', 'Alt+KeyA, KeyA, KeyA up', 0],
  ['setKeyShiftAltGUpNextAction', 'Alt+Shift+KeyG, Alt+KeyG up', 1],
])('%s, also when its letter comes up last: %s', (setter, keys, count) => {
  const keyboard = create();
  const handler = vi.fn<() => void>();
  keyboard[setter](handler);
  // As the window's own menu does while it is open.
  const keep = (event: KeyboardEvent) => event.stopImmediatePropagation();
  // Has to come after `create`: listeners of one target run in the order they were added, so the
  // keyboard notes the press before this one stops it. Added first, it would hide the press, and
  // the release would count for nothing.
  window.addEventListener('keydown', keep, true);
  ends.push(() => window.removeEventListener('keydown', keep, true));
  for (const key of keys.split(', ')) type(key);
  expect(handler).toHaveBeenCalledTimes(count);
});

// A release alone, a repeat without a press, and a release after the focus was lost all lack a
// remembered press.
test.each<[setter: SetterName, keys: string]>([
  ['setKeyAltAUpNextAction', 'Alt+KeyA up'],
  ['setKeyAltAUpNextAction', 'Alt+KeyA held, Alt+KeyA up'],
  ['setKeyAltAUpNextAction', 'KeyA, blur, Alt+KeyA up'],
  ['setSpaceDownNextAction', 'Space held'],
])('%s takes no key that went down in another window: %s', (setter, keys) => {
  const handler = vi.fn<() => void>();
  create()[setter](handler);
  for (const key of keys.split(', ')) {
    if (key === 'blur') window.dispatchEvent(new Event(key));
    else type(key);
  }
  expect(handler).not.toHaveBeenCalled();
});

// A blur at 0 lets a repeat count as a press until 2000, that moment excluded, so the last row
// gets nothing. The second blur in the middle row finds no held keys and leaves the deadline
// alone. There the first repeat is taken as the press, with Alt, and the next one changes nothing.
test.each<[setter: SetterName, keys: string, count: number]>([
  ['setSpaceDownNextAction', 'Space, blur, Space held', 2],
  ['setKeyAltAUpNextAction', 'Alt+KeyA, blur, blur, Alt+KeyA held, KeyA held, KeyA up', 1],
  ['setKeyAltAUpNextAction', 'Alt+KeyA, blur, 2 s, Alt+KeyA held, Alt+KeyA up', 0],
])('%s takes a key anew that was held as the window lost the focus, for two seconds: %s', (setter, keys, count) => {
  let now = 0;
  // The keyboard reads time from its events only, so moving this clock is enough and no test has
  // to wait.
  const clock = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockImplementation(() => now);
  ends.push(() => clock.mockRestore());
  const handler = vi.fn<() => void>();
  create()[setter](handler);
  for (const key of keys.split(', ')) {
    if (key === '2 s') now += 2000;
    else if (key === 'blur') window.dispatchEvent(new Event(key));
    else type(key);
  }
  expect(handler).toHaveBeenCalledTimes(count);
});

const LINUX = 'X11; Linux x86_64';

// A printed Latin letter is tried before the key's place. "q" at KeyA finds no shortcut by its
// letter and falls back to the place, while "f" at KeyQ is already Alt+F. "ф" isn't Latin, and on
// a Mac letters aren't looked at, so only the place counts there.
test.each<[keyboard: string, system: string, printed: string, place: string, count: number]>([
  ['AZERTY', LINUX, 'a', 'KeyQ', 1],
  ['AZERTY', LINUX, 'q', 'KeyA', 1],
  ['AZERTY', LINUX, 'A', 'KeyQ', 1],
  ['Russian', LINUX, 'ф', 'KeyA', 1],
  ['Turkish F', LINUX, 'a', 'KeyF', 1],
  ['Turkish F', LINUX, 'f', 'KeyQ', 0],
  ['AZERTY', 'Macintosh', 'a', 'KeyQ', 0],
])('%s, %s: Alt with "%s", at the place of %s', (_keyboard, system, key, code, count) => {
  const agent = vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(`Mozilla/5.0 (${system}) Chrome/150.0.0.0`);
  ends.push(() => agent.mockRestore());
  const mute = vi.fn<() => void>();
  create().setKeyAltAUpNextAction(mute);
  type(`Alt+${code}`, { key });
  // Alt is up by now: the shortcut rests on the modifiers remembered from the press.
  type(`${code} up`, { key });
  expect(mute).toHaveBeenCalledTimes(count);
});

// On a Mac, Alt in an editable field writes a letter, so it is dropped from the press as well as
// the release. The second row needs the former, since its release comes without Alt. A button
// takes no text, so there the shortcut works.
test.each<[system: string, tag: string, key: string, keys: string, count: number]>([
  ['Macintosh', 'textarea', 'ą', 'Alt+KeyA, Alt+KeyA up', 0],
  ['Macintosh', 'textarea', 'ą', 'Alt+KeyA, KeyA up', 0],
  ['Macintosh', 'input', 'Dead', 'Alt+KeyA, Alt+KeyA up', 0],
  ['Macintosh', 'button', 'ą', 'Alt+KeyA, Alt+KeyA up', 1],
  [LINUX, 'textarea', 'a', 'Alt+KeyA, Alt+KeyA up', 1],
])('%s, in a %s: "%s" by %s', (system, tag, key, keys, count) => {
  const agent = vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(`Mozilla/5.0 (${system}) Chrome/150.0.0.0`);
  // Has to be in the document, or its events would never bubble up to the keyboard.
  const target = document.body.appendChild(document.createElement(tag));
  ends.push(
    () => agent.mockRestore(),
    () => target.remove(),
  );
  const handler = vi.fn<() => void>();
  create().setKeyAltAUpNextAction(handler);
  for (const each of keys.split(', ')) type(each, { key, target });
  expect(handler).toHaveBeenCalledTimes(count);
});

test('a keyboard that rests or has ended leaves events alone and takes no handlers', () => {
  let isActive = true;
  const keyboard = create(() => isActive);
  const handler = vi.fn<() => void>();
  keyboard.setEscapeNextAction(handler);
  // The handler stays registered through the pause, yet Escape, which is otherwise stopped even
  // without a handler, passes untouched.
  isActive = false;
  expect(type('Escape')).toBe('passes,default');
  expect(() => keyboard.setEnterNextAction(handler)).toThrow('Keyboard actions orchestrator is disposed or inactive');
  isActive = true;
  type('Escape');
  expect(handler).toHaveBeenCalledTimes(1);
  keyboard.dispose();
  expect(type('Escape')).toBe('passes,default');
  expect(() => keyboard.setEnterNextAction(handler)).toThrow('Keyboard actions orchestrator is disposed or inactive');
});
