const FIELDS = 'input:not([type=checkbox], [type=radio], [type=range]), textarea, [contenteditable]';
/** Takes the focus by itself, as at a call's end. Another field does so for whoever is typing: a poll's next answer, say. */
const DIAL_FIELD = '.dialpad-field *';
/** In ms. Whoever has stopped for so long looks at what is there now. */
const PAUSE = 1000;

const isTyping = ({ key, altKey, ctrlKey, metaKey }: KeyboardEvent) =>
  key === 'Backspace' || (key.length === 1 && !altKey && !ctrlKey && !metaKey);

const isForText = (target: EventTarget | null): target is Element =>
  target instanceof Element && target.matches(FIELDS) && !target.matches(DIAL_FIELD);

/**
 * When a field goes under somebody's hands, as the chat's does when the other side ends the call, what they type on without
 * a pause goes to another text field or nowhere: the dial pad, which has the focus by then, would take it for a number, and
 * Enter would call that. Returns what ends this.
 */
export function dropStrayTyping(): () => void {
  const life = new AbortController();
  const options = { capture: true, signal: life.signal };
  let field: Element | undefined;
  let lastPress = 0;
  const handleKey = (event: KeyboardEvent) => {
    const { key, target, timeStamp } = event;
    const isStray = field?.isConnected === false && timeStamp - lastPress < PAUSE;
    lastPress = timeStamp;
    if (isStray && !isForText(target) && (isTyping(event) || key === 'Enter')) {
      event.preventDefault();
      event.stopImmediatePropagation();
    } else if (key !== 'Shift') {
      field = isTyping(event) && isForText(target) ? target : undefined;
    }
  };
  const forget = () => {
    field = undefined;
  };
  document.addEventListener('keydown', handleKey, options);
  document.addEventListener('pointerdown', forget, options);
  return () => life.abort();
}
