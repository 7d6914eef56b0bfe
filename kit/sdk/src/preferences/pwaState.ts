/*
 * Keeps one of a fixed list of strings under the key 'pwaState' for the web variant, while other
 * variants get a frozen schema that refuses both decoding and encoding.
 */
import type { ApplicationVariant } from '../contracts/variants';
import { enumField, invalidResult } from './fields';
import { createPreferenceSchema, toReadOnlySchema, type PreferencesSchema } from './preferenceSchema';

export const PWA_STATES = [
  'IDLE',
  'OFFERED_INSTALL',
  'SKIPPING_OFFER_INSTALL',
  'INSTALLED',
  'SKIPPING_UPDATE_PROMPT',
] as const;
/** What the user has said to installing the web page, and to its update. */
export type PwaState = (typeof PWA_STATES)[number];

/**
 * Whatever is not exactly one of the listed strings, undefined and other letter case included,
 * becomes 'IDLE' instead of an issue.
 */
export const toPwaState = (value: unknown): PwaState => PWA_STATES.find((state) => state === value) ?? 'IDLE';

export function createPwaStateSchema(variant: ApplicationVariant): PreferencesSchema<PwaState> {
  const schema = createPreferenceSchema({
    id: 'pwaState',
    legacyKeys: ['pwaState'],
    writable: true,
    field: enumField(...PWA_STATES),
  });
  if (variant === 'web') return schema;
  return Object.freeze({
    ...toReadOnlySchema(schema),
    decode: () => invalidResult('$', 'PWA state is available only for web'),
  });
}
