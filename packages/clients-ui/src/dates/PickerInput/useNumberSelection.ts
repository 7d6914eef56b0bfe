import { type MouseEvent, useRef } from 'react';

type InputMouseEvent = MouseEvent<HTMLInputElement>;

/** Where in the text the pointer is. Browsers from before the autumn of 2024 can't tell. */
const findPlace = ({ clientX, clientY }: InputMouseEvent) =>
  document.caretPositionFromPoint?.(clientX, clientY)?.offset;

/**
 * Makes a double click select one number, or all from there to the one where the mouse is let go. The browser itself goes by
 * words, and takes "30.12.2026" for one.
 */
export function useNumberSelection() {
  const pressedPlace = useRef(0);
  return {
    onMouseDown(event: InputMouseEvent) {
      pressedPlace.current = findPlace(event) ?? 0;
    },
    onDoubleClick(event: InputMouseEvent) {
      const input = event.currentTarget;
      const place = findPlace(event);
      if (input.readOnly || place === undefined) return;
      const start = Math.min(pressedPlace.current, place);
      const end = Math.max(pressedPlace.current, place);
      const { value } = input;
      input.setSelectionRange(value.slice(0, start).search(/\d*$/), end + value.slice(end).search(/\D|$/));
    },
  };
}
