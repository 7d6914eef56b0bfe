/** The key of a text that a user sees. `defaultMessage` shows where the locale has none. */
export type MessageDescriptor = { id: string; defaultMessage?: string };
