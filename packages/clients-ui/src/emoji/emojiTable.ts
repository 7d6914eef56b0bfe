import { emojiCharacters } from './emojiCharacters';

export type EmojiRecord = {
  /** The address of a picture, or the character again where there is none. */
  dynamicPath: string;
  /** The character, to be read or sent as text. */
  staticSource: string;
};

export type EmojiCategory = keyof typeof emojiCharacters;

/** Of what people react with. Drawn from Noto Color Emoji (SIL Open Font License). */
const pictures = import.meta.glob<string>('./pictures/*.webp', { eager: true, query: '?url', import: 'default' });

/** The names of each category with their records, in the order of the picker. */
export const emojiCategories = Object.entries(emojiCharacters).map(([id, characters]) => ({
  id: id as EmojiCategory,
  records: Object.entries(characters).map(([name, staticSource]): [name: string, record: EmojiRecord] => [
    name,
    { staticSource, dynamicPath: pictures[`./pictures/${name}.webp`] ?? staticSource },
  ]),
}));

export const EMOJI_TABLE: Readonly<Record<string, EmojiRecord>> = Object.fromEntries(
  emojiCategories.flatMap(({ records }) => records),
);

/** Undefined for a name that nobody knows: names come from other people's clients, too. */
export function getEmojiRecord(name: string): EmojiRecord | undefined {
  return Object.hasOwn(EMOJI_TABLE, name) ? EMOJI_TABLE[name] : undefined;
}
