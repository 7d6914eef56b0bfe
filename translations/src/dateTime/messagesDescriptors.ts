import type { MessageDescriptor } from '../messageDescriptor';
import { en } from './en';

/** Short keys like "duration" are ids of other catalogues too, so the ids of this one carry its name. */
export const toId = (key: string) => `duration-formatter.${key}`;

export const dateTimeMessagesDescriptors = Object.fromEntries(
  Object.keys(en).map((key) => [key, { id: toId(key) }]),
) as Record<keyof typeof en, MessageDescriptor>;
