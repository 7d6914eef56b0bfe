import type { ClientSettingsFromShell } from '@pelora/shell-bridge';

import { clientSettingsSchema } from './clientSettingsSchema';
import { getStore } from './getStore';

export interface ClientSettingsConfig {
  /** Version of the file's format. Absent, like the rest, when the file is wrong. */
  shellCacheVersion?: number;
  clientSettingsFromShell?: ClientSettingsFromShell;
  feedURL?: string;
}

/** Reads what whoever installed the client has put beside the user's own settings. */
export function getClientSettingsConfig(folder: string): ClientSettingsConfig {
  const store = getStore({ folder, name: 'ClientSettings', fileExtension: '', schema: clientSettingsSchema });
  return {
    shellCacheVersion: store.get('version') as number | undefined,
    clientSettingsFromShell: store.get('values') as ClientSettingsFromShell | undefined,
    feedURL: parseURL(store.get('values.feedURL') as string | undefined),
  };
}

/** The address as the system writes it, or nothing when it is none. */
function parseURL(text: string | undefined): string | undefined {
  const address = text?.trim() ?? '';
  return URL.canParse(address) ? new URL(address).href : undefined;
}
