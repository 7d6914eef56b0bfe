/*
 * Shows a textarea over the board while the editor has a typed text, and nothing otherwise. The
 * text itself lives in the editor: each change goes to `type` and comes back through the observed
 * element, size included. Losing the focus finishes the typing.
 */
import { createBlock } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';
import type { KeyboardEvent } from 'react';

import { useEditor, useTexts } from '../context';
import { FONT_FAMILY, LINE_HEIGHT } from './lettering';
import { PALETTE } from './palette';

const block = createBlock('whiteboard-canvas');

function focusAtEnd(field: HTMLTextAreaElement | null) {
  // React passes null when the field goes away, hence the optional calls. This function keeps its
  // identity between renders, so it runs on mounting and not with each letter, which would throw
  // the caret to the end.
  field?.focus({ preventScroll: true });
  field?.setSelectionRange(field.value.length, field.value.length);
}

/** Lies exactly where the text is drawn once it is finished. `onDone`: it was finished by key. */
export const TextField = observer(function TextField({ onDone }: { onDone: () => void }) {
  const editor = useEditor();
  const text = useTexts();
  const element = editor.typedText;
  if (!element) return null;

  const { zoom, theme } = editor.board.state;
  const [left, top] = editor.view.toScreen([element.x, element.y]);
  const onKeyDown = (event: KeyboardEvent) => {
    // Enter alone stays a line break and Escape or Ctrl/Cmd+Enter finishes, but none of them may
    // reach handlers further up.
    if (event.key !== 'Escape' && event.key !== 'Enter') return;
    event.stopPropagation();
    if (event.key === 'Escape' || event.ctrlKey || event.metaKey) onDone();
  };
  // Sizes and font are in scene units and the transform applies the zoom. The width has one font
  // size to spare, as room for the next letter.
  return (
    <textarea
      key={element.id}
      ref={focusAtEnd}
      className={block.element('text-field')}
      aria-label={text('tools.text')}
      autoComplete="off"
      wrap="off"
      spellCheck={false}
      value={element.text}
      style={{
        left,
        top,
        width: element.width + element.fontSize,
        height: element.height,
        color: PALETTE[theme][element.color],
        font: `${element.fontSize}px/${LINE_HEIGHT} ${FONT_FAMILY}`,
        transform: `scale(${zoom})`,
      }}
      onChange={(event) => editor.type(event.currentTarget.value)}
      onKeyDown={onKeyDown}
      onBlur={() => editor.finishTyping()}
    />
  );
});
