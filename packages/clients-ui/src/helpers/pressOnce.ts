import { PRESSED_BY_ENTER, readName } from './controls';

/** Whether usable or not. */
const PRESSED_BY_MOUSE = 'button, input, textarea, select, a[href], label, [tabindex="0"]';

/** What turns off a microphone or camera that is on. */
const ON_AIR = '[data-on-air]';

/** What a mouse or finger has pressed, which may be gone by now, and how it was called then. */
type Press = { element: WeakRef<Element>; isControl: boolean; name: string };

function describePress(target: EventTarget | null): Press {
  const place = target instanceof Element ? target : document.body;
  const pressed = place.closest<HTMLElement>(PRESSED_BY_MOUSE);
  if (!pressed) return { element: new WeakRef(place), isControl: false, name: '' };
  const control = pressed instanceof HTMLLabelElement ? (pressed.control ?? pressed) : pressed;
  return { element: new WeakRef(control), isControl: true, name: readName(control) };
}

function hasUncovered(first: Press, second: Press): boolean {
  const [before, now] = [first.element.deref(), second.element.deref()];
  if (first.isControl) return before !== now && (first.name === '' || first.name !== second.name);
  // Whoever has missed a button, or was too early for it, presses it at once again.
  return second.isControl && !before?.contains(now ?? null);
}

/**
 * Who presses once by mistake presses one thing only. Enter that is held down presses one button once, as Space does: it would
 * go on to whatever gets the focus next, or stop the recording that it has just started. The second click of a double click
 * does nothing to what the first has uncovered: "Decline" would be followed by a call to whom the list beneath shows there.
 * Where the next "Remove" has moved to the place of the first, it is meant, and so is "Mute" after a click that has only closed
 * the dialog above it. Returns what ends this.
 */
export function pressOnce(): () => void {
  const life = new AbortController();
  const options = { capture: true, signal: life.signal };
  let previous = describePress(null);
  let isStray = false;

  const handleKey = (event: KeyboardEvent) => {
    const isHeld = event.repeat && event.key === 'Enter';
    if (isHeld && event.target instanceof Element && event.target.closest(PRESSED_BY_ENTER)) event.preventDefault();
  };
  const judgePress = (event: MouseEvent) => {
    const press = describePress(event.target);
    const isOther = event.detail > 1 && hasUncovered(previous, press);
    isStray = isOther && (previous.isControl || !press.element.deref()?.matches(ON_AIR));
    if (!isOther) previous = press; // a third click is no other than the second
    if (isStray) event.preventDefault(); // nor does it get the focus, for the next Enter
  };
  // No "mousedown" is heard of it. For all else a "pointerdown" is too early: the tap before may not have clicked yet.
  const notePressOfDisabled = ({ target }: PointerEvent) => {
    if (target instanceof Element && target.closest(':disabled')) previous = describePress(target);
  };
  const dropClick = (event: MouseEvent) => {
    if (!isStray || event.detail < 2) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  document.addEventListener('keydown', handleKey, options);
  document.addEventListener('mousedown', judgePress, options);
  document.addEventListener('pointerdown', notePressOfDisabled, options);
  document.addEventListener('click', dropClick, options);
  return () => life.abort();
}
