/*
 * Joins the nav, the grids and the list of recent emoji into one picker. The scroll spy measures
 * the grids through `containerRef` and `setRef`; the group it finds is marked in the nav, and a
 * click in the nav scrolls through the same hook.
 */
import './EmojiPickerFull.css';

import { useCallback, useMemo } from 'react';

import { createBlock } from '../../className';
import { EmojiGroupGrid } from './EmojiGroupGrid';
import { EmojiGroupNav } from './EmojiGroupNav';
import { EMOJI_GROUPS } from './emojiGroups';
import { useEmojiGroupScrollSpy } from './useEmojiGroupScrollSpy';
import { useRecentEmoji } from './useRecentEmoji';

export type EmojiPickerFullProps = {
  /** The titles of the groups, by their ids. Without any the groups are divided by lines. */
  groupLabels?: Readonly<Record<string, string>>;
  onSelect: (name: string) => void;
};

const block = createBlock('emoji-picker-full');

/** Every emoji by group, after those that were picked last. `onSelect` gets the name of one. */
export function EmojiPickerFull({ groupLabels, onSelect }: EmojiPickerFullProps) {
  const { recentGroup, addToRecent } = useRecentEmoji();
  const groups = useMemo(() => (recentGroup ? [recentGroup, ...EMOJI_GROUPS] : EMOJI_GROUPS), [recentGroup]);
  // The ids must be in the order of display, as the last group that has begun counts as the active
  // one.
  const { activeGroupId, containerRef, setRef, scrollToGroup } = useEmojiGroupScrollSpy(groups.map(({ id }) => id));
  // Stays the same while `onSelect` does. A new function would render all the memoized grids
  // again, with their hundreds of buttons.
  const pick = useCallback(
    (name: string) => {
      // Comes first, so that the emoji is noted even if `onSelect` throws.
      addToRecent(name);
      onSelect(name);
    },
    [addToRecent, onSelect],
  );
  return (
    <div className={block()}>
      <EmojiGroupNav groups={groups} groupLabels={groupLabels} activeGroupId={activeGroupId} onClick={scrollToGroup} />
      <div ref={containerRef} className={block.element('body')}>
        {groups.map((group) => (
          <EmojiGroupGrid
            key={group.id}
            group={group}
            label={groupLabels?.[group.id]}
            divided={!groupLabels}
            setRef={setRef}
            onPick={pick}
          />
        ))}
      </div>
    </div>
  );
}
