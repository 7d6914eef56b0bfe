import type { ChangeEvent, ChangeEventHandler } from 'react';

import { addZeros, applyDateTimeMask } from './mask';

/** Changes the text as if the user had typed it. React overlooks a change that is made through the element's own `value`. */
function setNativeInputValue(element: HTMLInputElement, text: string) {
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(element, text);
  element.dispatchEvent(new Event('input', { bubbles: true }));
}

/** A change handler that brings what was typed into the pattern first, so that `onChange` only ever sees masked text. */
export function resolveMaskedInputChange(pattern: string, onChange: ChangeEventHandler<HTMLInputElement>) {
  return (event: ChangeEvent<HTMLInputElement>) => {
    const { currentTarget: element } = event;
    const { value, selectionStart } = element;
    // Before the end, a digit may be alone only until the next one is typed.
    const isAtEnd = selectionStart === value.length;
    const masked = applyDateTimeMask(isAtEnd ? addZeros(value) : value, pattern);
    if (masked === value) onChange(event);
    else setNativeInputValue(element, masked);
  };
}
