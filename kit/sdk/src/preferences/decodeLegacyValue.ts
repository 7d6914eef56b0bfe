/*
 * Sends a snapshot to the decoder that fits its id and variant.
 */
import type { Validation } from '../contracts/storage';
import type { ApplicationVariant } from '../contracts/variants';
import { decodeAppSettings } from './appSettings';
import { STORAGE_SCHEMAS } from './catalogue';
import { ensureNotificationsStack } from './notifications';
import type { PreferenceId } from './preferenceSchema';

/** Reads a store's snapshot, with the allowances that those of earlier versions need. */
export function decodeLegacyValue(variant: ApplicationVariant, id: PreferenceId, value: unknown): Validation<unknown> {
  if (id === 'appSettings') return decodeAppSettings(variant, value);
  // Notifications are patched before decoding, because `_stack` is a required record there and a
  // snapshot without it would be refused whole.
  return STORAGE_SCHEMAS[variant][id].decode(id === 'notifications' ? ensureNotificationsStack(value) : value);
}
