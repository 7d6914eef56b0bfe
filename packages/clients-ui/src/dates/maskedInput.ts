import type { ChangeEvent, ChangeEventHandler } from 'react';

import { applyDateTimeMask, isMasked } from './mask';

/**
 * A change handler that brings what was typed into the pattern first, so that `onChange` only ever sees masked text. `value`
 * is what the input shows until then.
 */
export const resolveMaskedInputChange =
  (pattern: string, value: string, onChange: ChangeEventHandler<HTMLInputElement>) =>
  (event: ChangeEvent<HTMLInputElement>) => {
    const { currentTarget: element, nativeEvent } = event;
    const { isComposing, inputType } = nativeEvent as Partial<InputEvent>;
    // An input method loses its place when the text changes under it.
    if (isComposing) return;
    const masked = applyDateTimeMask(element.value, pattern, value, element.selectionEnd ?? undefined);
    // Undoing brings back what stood there, or what was typed before it was masked.
    const isBack = inputType?.startsWith('history') && isMasked(element.value, pattern);
    if (masked.text !== element.value && !isBack) {
      // A separator can't be deleted alone: the cursor passes it.
      const isPassed = masked.text === value && inputType?.endsWith('Forward');
      const cursor = masked.cursor + (isPassed ? 1 : 0);
      element.value = masked.text;
      element.setSelectionRange(cursor, cursor);
    }
    onChange(event);
  };
