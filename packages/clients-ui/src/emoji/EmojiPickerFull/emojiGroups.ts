import { type EmojiCategory, emojiCategories } from '../emojiTable';

export type EmojiGroup = {
  id: string;
  /** One emoji that stands for all. */
  icon: string;
  emotions: readonly (readonly [name: string, character: string])[];
};

const ICONS: Record<EmojiCategory, string> = {
  smileys: '😊',
  people: '👋',
  animals: '🐾',
  food: '🍕',
  travel: '✈️',
  activity: '🏀',
  objects: '💡',
  symbols: '❤️',
  flags: '🏳️',
};

export const EMOJI_GROUPS: readonly EmojiGroup[] = emojiCategories.map(({ id, records }) => ({
  id,
  icon: ICONS[id],
  emotions: records.map(([name, { staticSource }]) => [name, staticSource] as const),
}));

/** What the group of the emoji picked last starts from. */
export const RECENT_EMOJI_GROUP: EmojiGroup = { id: 'recent', icon: '🕐', emotions: [] };
