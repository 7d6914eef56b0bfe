import type { ChangeEvent, ChangeEventHandler } from 'react';

import { applyDateTimeMask } from './mask';

/** Changes the text as if the user had typed it. React overlooks a change that is made through the element's own `value`. */
function setNativeInputValue(element: HTMLInputElement, text: string) {
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(element, text);
  element.dispatchEvent(new Event('input', { bubbles: true }));
}

/** A change handler that brings what was typed into the pattern first, so that `onChange` only ever sees masked text. */
export function resolveMaskedInputChange(pattern: string, onChange: ChangeEventHandler<HTMLInputElement>) {
  return (event: ChangeEvent<HTMLInputElement>) => {
    const { currentTarget: element } = event;
    const masked = applyDateTimeMask(element.value, pattern);
    if (masked === element.value) onChange(event);
    else setNativeInputValue(element, masked);
  };
}
