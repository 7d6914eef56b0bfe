/*
 * Draws one group of emoji as a grid of buttons, under a title if it has a label. The tab key
 * reaches only the first button; from there the arrow keys move the focus, handled by one listener
 * on the grid. The component is memoized, so it is spared a render only while the parent passes
 * the same group and callbacks.
 */
import { type KeyboardEvent, memo, type RefCallback } from 'react';

import { createBlock } from '../../className';
import type { EmojiGroup } from './emojiGroups';

type EmojiGroupGridProps = {
  group: EmojiGroup;
  label?: string;
  /** Sets the group off from the one above, where no titles do. */
  divided: boolean;
  setRef: (groupId: string) => RefCallback<Element>;
  onPick: (name: string) => void;
};

const block = createBlock('emoji-picker-full');

/** Moves the focus by the arrow keys: with the tab key alone one would walk through hundreds of buttons. */
function moveFocus(event: KeyboardEvent<HTMLElement>) {
  // The computed style lists a width for each column, as in "40px 40px 40px", so the count follows
  // the layout.
  const columns = getComputedStyle(event.currentTarget).gridTemplateColumns.split(' ').length;
  const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -columns, ArrowDown: columns };
  const step = steps[event.key];
  if (step === undefined) return;
  event.preventDefault();
  const items = [...event.currentTarget.children];
  // With 8 columns, ArrowDown goes from index 3 to 11. Beyond either end there is no item, and the
  // focus stays.
  const next = items[items.indexOf(event.target as Element) + step];
  if (next instanceof HTMLElement) next.focus();
}

export const EmojiGroupGrid = memo(function EmojiGroupGrid({
  group: { id, emotions },
  label,
  divided,
  setRef,
  onPick,
}: EmojiGroupGridProps) {
  return (
    <div ref={setRef(id)} className={block.element('group', { divided })} data-group-id={id}>
      {label && <p className={block.element('group-title')}>{label}</p>}
      <div className={block.element('grid')} onKeyDown={moveFocus}>
        {emotions.map(([name, character], index) => (
          <button
            key={name}
            type="button"
            className={block.element('item')}
            aria-label={name}
            tabIndex={index === 0 ? 0 : -1}
            onClick={() => onPick(name)}
          >
            {character}
          </button>
        ))}
      </div>
    </div>
  );
});
