/** The key of a text that a user sees. `defaultMessage` shows where the locale has none. */
export type MessageDescriptor = { id: string; defaultMessage?: string };

/** What fills the placeholders of a text. A value that is null or left out counts as unset. */
export type MessageValues = Readonly<Record<string, string | number | boolean | null | undefined>>;
