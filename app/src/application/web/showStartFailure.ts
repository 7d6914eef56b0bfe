import type { Preferences } from '@pelora/sdk';
import { createPreferencesTransport } from '@pelora/sdk/web';
import { getCookie } from '@pelora/utils';

import { showStartNotice } from '../startNotice';
import { STORAGE_NAMESPACE } from './storageNamespace';

/** There is no kernel to ask, and the storage may be the very thing that has failed. */
function readStoredLocale(): string | undefined {
  try {
    const transport = createPreferencesTransport(STORAGE_NAMESPACE);
    const envelope = transport.read('envelope') as { data: Partial<Preferences> } | undefined;
    return (envelope?.data.locale ?? transport.readLegacyRaw('lang'))?.trim();
  } catch {
    return undefined;
  }
}

export const showStartFailure = (error: unknown) =>
  showStartNotice(error, { storedLocale: readStoredLocale(), localeDesired: getCookie('lang') });
