import { emojiCharacters } from './emojiCharacters';

export type EmojiRecord = {
  /** The address of a picture, or the character again where there is none. */
  dynamicPath: string;
  /** The character, to be read or sent as text. */
  staticSource: string;
};

export type EmojiCategory = keyof typeof emojiCharacters;

/** What people react with. The pictures are drawn from Noto Color Emoji (SIL Open Font License). */
const PICTURED = new Set([
  'LAUGHING',
  'ASTONISHED_FACE',
  'CRYING_FACE',
  'GRINNING_FACE',
  'THINKING_FACE',
  'CLAPPING_HANDS',
  'THUMBS_DOWN',
  'THUMBS_UP',
  'WAVING_HAND',
  'FIRE',
  'HEART',
]);

const getPicture = (name: string) => new URL(`./pictures/${name}.webp`, import.meta.url).href;

/** The names of each category with their records, in the order of the picker. */
export const emojiCategories = Object.entries(emojiCharacters).map(([id, characters]) => ({
  id: id as EmojiCategory,
  records: Object.entries(characters).map(([name, staticSource]): [name: string, record: EmojiRecord] => [
    name,
    { staticSource, dynamicPath: PICTURED.has(name) ? getPicture(name) : staticSource },
  ]),
}));

export const EMOJI_TABLE: Readonly<Record<string, EmojiRecord>> = Object.fromEntries(
  emojiCategories.flatMap(({ records }) => records),
);

/** Undefined for a name that nobody knows: names come from other people's clients, too. */
export function getEmojiRecord(name: string): EmojiRecord | undefined {
  return Object.hasOwn(EMOJI_TABLE, name) ? EMOJI_TABLE[name] : undefined;
}
