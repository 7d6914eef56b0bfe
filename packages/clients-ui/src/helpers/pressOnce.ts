import { PRESSED_BY_ENTER } from './controls';

/**
 * Enter that is held down presses one button once, as Space does. It would go on to whatever gets the focus next, or stop the
 * recording that it has just started. Returns what ends this.
 */
export function pressOnce(): () => void {
  const handleKey = (event: KeyboardEvent) => {
    const isHeld = event.repeat && event.key === 'Enter';
    if (isHeld && event.target instanceof Element && event.target.closest(PRESSED_BY_ENTER)) event.preventDefault();
  };
  document.addEventListener('keydown', handleKey, true);
  return () => document.removeEventListener('keydown', handleKey, true);
}
