import { createDebugLogger } from '@pelora/features';

import type { ServiceChannelAuth } from './ServiceChannelAuth';

const SECRET_FIELDS = new Set(['token', 'sid', 'wb_key']);
const MASK = '***';

export type ChannelLogger = (message: string, value: unknown) => void;

/** Masks the whiteboard's keys, and the token also where it stands inside a text, as it does in a channel's id. */
export function createChannelLogger(name: string, { token }: ServiceChannelAuth): ChannelLogger {
  const log = createDebugLogger(`ManagerServiceChannel: ${name}`);
  const mask = (field: string, value: unknown): unknown => {
    if (SECRET_FIELDS.has(field)) return MASK;
    const plain = value instanceof Error ? String(value) : value;
    return typeof plain === 'string' ? plain.replaceAll(token, MASK) : plain;
  };
  return (message, value) => log(message, JSON.parse(JSON.stringify(value ?? null, mask)));
}
