/** The key of a text that a user sees. `defaultMessage` shows where the locale has none. */
export type MessageDescriptor = { id: string; defaultMessage?: string };

/** What fills the placeholders of a text. A value that is null or left out counts as unset. */
export type MessageValues = Readonly<Record<string, string | number | boolean | null | undefined>>;

const TEXT_ID = 'TextId';

/** `nameTextId: id` fills {name} with the text `id`, in the language of the whole. Values stay plain, so they can be stored. */
export const toTextIdName = (name: string) => name + TEXT_ID;

export function fillInTexts(values: MessageValues, texts: Readonly<Record<string, string>>): MessageValues {
  const ids = Object.entries(values).filter(([name]) => name.endsWith(TEXT_ID));
  const found = ids.map(([name, id]) => [name.slice(0, -TEXT_ID.length), texts[String(id)]]);
  return ids.length === 0 ? values : { ...values, ...Object.fromEntries(found) };
}
