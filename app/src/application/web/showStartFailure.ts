import { ApplicationSdkStorageError, type Preferences } from '@pelora/sdk';
import { createPreferencesTransport, resolveLocale } from '@pelora/sdk/web';
import { createMessageFormatter, locale as texts, LOCALES, messagesDescriptors } from '@pelora/translations';
import { getCookie } from '@pelora/utils';

import { STORAGE_NAMESPACE } from './storageNamespace';

function getCauses(error: unknown): unknown[] {
  if (error instanceof AggregateError) return error.errors;
  return error instanceof Error && error.cause instanceof Error ? [error.cause] : [];
}

/** The failure, and all that it names as its causes. */
const listCauses = (error: unknown): unknown[] => [error, ...getCauses(error).flatMap(listCauses)];

/** Without a code, what lies deepest says most. */
export function findCode(error: unknown): string {
  const coded = listCauses(error).find((cause) => cause instanceof ApplicationSdkStorageError);
  if (coded) return coded.code;
  const [cause] = getCauses(error);
  if (cause !== undefined) return findCode(cause);
  return error instanceof Error ? error.message : '';
}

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

/** Puts a sentence in the loader's place, with the code that somebody who helps will ask for. */
export function showStartFailure(error: unknown): void {
  const context = {
    localeDesired: getCookie('lang'),
    browserLocales: navigator.languages,
    supportedLocales: LOCALES,
    defaultLocale: 'en',
  };
  const resolved = resolveLocale(context, readStoredLocale());
  const locale = LOCALES.find((known) => resolved.status === 'valid' && known === resolved.value) ?? 'en';
  const code = findCode(error);
  const { secondTabWarning, applicationStartFailed } = messagesDescriptors;

  const sentence = document.createElement('p');
  sentence.textContent = createMessageFormatter(
    locale,
    texts[locale],
  )(code === 'LEGACY_COLD_IMPORT_REQUIRED' ? secondTabWarning : applicationStartFailed);
  const detail = Object.assign(document.createElement('code'), { textContent: code });
  const notice = Object.assign(document.createElement('div'), { role: 'alert' });
  notice.style.cssText =
    'position:fixed;inset:0;display:grid;place-content:center;gap:12px;padding:24px;text-align:center;font:16px/1.5 system-ui,sans-serif';
  notice.append(sentence, detail);
  document.documentElement.lang = locale;
  document.body.replaceChildren(notice);
}
