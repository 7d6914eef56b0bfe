/** What browsers give a key that an input method has taken. */
const TAKEN = 229;

/**
 * While a word is being composed, as in Chinese, the keys are the input method's: Enter ends the word and sends no message,
 * Escape gives it up and closes nothing. Returns what ends this.
 */
export function spareInputMethods(): () => void {
  const handleKey = (event: KeyboardEvent) => {
    // In Safari the word is already complete when its Enter arrives.
    if (event.isComposing || event.keyCode === TAKEN) event.stopPropagation();
  };
  document.addEventListener('keydown', handleKey, true);
  return () => document.removeEventListener('keydown', handleKey, true);
}
