const FIELDS = 'input:not([type=checkbox], [type=radio], [type=range]), textarea, [contenteditable]';
/** Takes the focus by itself, as at a call's end. Another field does so for whoever is typing: a poll's question, say. */
const DIAL_FIELD = '.dialpad-field *';
/** In ms. Whoever has stopped for so long looks at what is there now. */
const PAUSE = 1000;

/** "Process" is what Windows and Linux tell of a key that an input method has taken, as for Chinese. */
const isTyping = ({ key, altKey, ctrlKey, metaKey }: KeyboardEvent) =>
  key === 'Backspace' || key === 'Process' || (key.length === 1 && !altKey && !ctrlKey && !metaKey);

const isForText = (target: EventTarget | null) =>
  target instanceof Element && target.matches(FIELDS) && !target.matches(DIAL_FIELD);

/**
 * When a field goes under somebody's hands, as the chat's does when the other side ends the call, or loses the focus to what
 * appears by itself, as an incoming call does, what they type on without a pause goes to another text field or nowhere: the
 * dial pad would take it for a number, and Enter would call that or answer. Returns what ends this.
 */
export function dropStrayTyping(): () => void {
  const life = new AbortController();
  const options = { capture: true, signal: life.signal };
  let isWriting = false;
  let lastPress = 0;
  const handleKey = (event: KeyboardEvent) => {
    const { key, target, timeStamp } = event;
    const isStray = isWriting && timeStamp - lastPress < PAUSE && !isForText(target);
    lastPress = timeStamp;
    if (isStray && (isTyping(event) || key === 'Enter')) {
      event.preventDefault();
      event.stopImmediatePropagation();
    } else if (key !== 'Shift') {
      isWriting = isTyping(event) && isForText(target);
    }
  };
  const forget = () => {
    isWriting = false;
  };
  document.addEventListener('keydown', handleKey, options);
  document.addEventListener('pointerdown', forget, options);
  return () => life.abort();
}
