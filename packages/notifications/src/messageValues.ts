import {
  applicationMessagesDescriptors,
  getMessageDescriptor,
  type MessageValues,
  toTextIdName,
} from '@pelora/translations';

/**
 * The values of a text as the store keeps them. Callers pass on what a server or a failed call gave them, and a single value
 * that can't be stored would keep all switches from being stored.
 */
export function toMessageValues(values: Readonly<Record<string, unknown>> | undefined): MessageValues | undefined {
  if (!values) return undefined;
  const present = Object.entries(values).filter(([, value]) => value !== undefined);
  return Object.fromEntries(
    present.map(([name, value]) => {
      const textId = readTextId(value);
      return textId === undefined ? [name, toMessageValue(value)] : [toTextIdName(name), textId];
    }),
  );
}

/** A value may be the descriptor of a text. */
function readTextId(value: unknown): string | undefined {
  if (typeof value !== 'object' || value === null || !('id' in value)) return undefined;
  return getMessageDescriptor(String(value.id), applicationMessagesDescriptors)?.id;
}

function toMessageValue(value: unknown): string | number | boolean | null {
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return value;
  if (typeof value === 'number') return Number.isFinite(value) ? value : String(value);
  if (value instanceof Error) return value.message;
  try {
    return JSON.stringify(value) ?? null;
  } catch {
    return null; // It refers to itself: no text says what it is.
  }
}
