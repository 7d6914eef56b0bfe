/*
 * Spanish texts for action labels, keyed by the ids of the English ones.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * An id left out here still compiles; a misspelt one doesn't, since `satisfies` rejects unknown
 * keys.
 */
export const es = {
  confirmRemoveConnectionProfileNotificationItem: 'Remove profile',
} satisfies Partial<Texts<typeof en>>;
