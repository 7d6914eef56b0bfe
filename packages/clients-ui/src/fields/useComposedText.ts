import { type ChangeEvent, type CompositionEvent, useLayoutEffect, useState } from 'react';

type Edit = { input: HTMLInputElement; text: string; cursor: number | null; isComposing: boolean };

/** Where the cursor belongs once the owner has made `shown` of what was typed: what stood behind it stays behind it. */
function findCursor({ text, cursor }: Edit, shown: string): number {
  const end = cursor ?? text.length;
  // An owner that only cuts the end has left the place alone.
  return shown.startsWith(text.slice(0, end)) ? end : Math.max(0, shown.length - (text.length - end));
}

/**
 * For a text field whose owner may make something else of what is typed. While a word is being composed, as in Chinese, the
 * field keeps the text of the input method, which loses its place when that changes under it. The owner hears each change all
 * the same, and its own text shows once the word is complete.
 */
export function useComposedText(value: string, onChange?: (text: string) => void) {
  const [edit, setEdit] = useState<Edit>();
  const keep = (input: HTMLInputElement, isComposing: boolean) =>
    setEdit({ input, text: input.value, cursor: input.selectionEnd, isComposing });
  useLayoutEffect(() => {
    // Some types of fields, such as "email", tell nothing of their cursor.
    if (!edit || edit.isComposing || edit.cursor === null || edit.input.value === edit.text) return;
    const cursor = findCursor(edit, edit.input.value);
    edit.input.setSelectionRange(cursor, cursor);
  }, [edit]);
  return {
    value: edit?.isComposing ? edit.text : value,
    onChange({ currentTarget, nativeEvent }: ChangeEvent<HTMLInputElement>) {
      keep(currentTarget, (nativeEvent as InputEvent).isComposing);
      onChange?.(currentTarget.value);
    },
    onCompositionEnd({ currentTarget }: CompositionEvent<HTMLInputElement>) {
      keep(currentTarget, false);
      // Some browsers tell of the finished word only after this.
      if (edit?.isComposing && currentTarget.value !== edit.text) onChange?.(currentTarget.value);
    },
  };
}
