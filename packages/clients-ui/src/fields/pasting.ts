import type { ClipboardEvent } from 'react';

/** For `onPaste` of an input: inserts what `transform` makes of the pasted text, as if it were typed, so that undoing works. */
export function resolvePaste(transform: (text: string) => string) {
  return (event: ClipboardEvent) => {
    event.preventDefault();
    document.execCommand('insertText', false, transform(event.clipboardData.getData('text')));
  };
}
