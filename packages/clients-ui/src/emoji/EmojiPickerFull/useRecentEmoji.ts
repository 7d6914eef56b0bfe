/*
 * Keeps the names of picked emoji in component state and turns them into a group for the picker,
 * looking each one up in the emoji table.
 */
import { useCallback, useMemo, useState } from 'react';

import { getEmojiRecord } from '../emojiTable';
import { type EmojiGroup, RECENT_EMOJI_GROUP } from './emojiGroups';

const RECENT_EMOJI_LIMIT = 24;

/** The emoji that were picked while the component lives, the last one first. */
export function useRecentEmoji(): { recentGroup: EmojiGroup | undefined; addToRecent: (name: string) => void } {
  const [names, setNames] = useState<readonly string[]>([]);
  // With A, B, C in the list, picking B gives B, A, C. The old entry goes before the cut, so a
  // repeat pushes nothing out.
  const addToRecent = useCallback(
    (name: string) =>
      setNames((current) => [name, ...current.filter((other) => other !== name)].slice(0, RECENT_EMOJI_LIMIT)),
    [],
  );
  const recentGroup = useMemo(() => {
    if (names.length === 0) return undefined;
    const emotions = names.map((name) => [name, getEmojiRecord(name)?.staticSource ?? ''] as const);
    return { ...RECENT_EMOJI_GROUP, emotions };
  }, [names]);
  return { recentGroup, addToRecent };
}
