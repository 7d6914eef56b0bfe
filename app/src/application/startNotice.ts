import { ApplicationSdkStorageError, resolveLocale } from '@pelora/sdk';
import { createMessageFormatter, locale as texts, LOCALES, messagesDescriptors } from '@pelora/translations';

function getCauses(error: unknown): unknown[] {
  if (error instanceof AggregateError) return error.errors;
  return error instanceof Error && error.cause instanceof Error ? [error.cause] : [];
}

/** The failure, and all that it names as its causes. */
const listCauses = (error: unknown): unknown[] => [error, ...getCauses(error).flatMap(listCauses)];

/** What somebody who helps will ask for. Without a code, what lies deepest says most. */
export function findFailureCode(error: unknown): string {
  const coded = listCauses(error).find((cause) => cause instanceof ApplicationSdkStorageError);
  if (coded) return coded.code;
  const [cause] = getCauses(error);
  if (cause !== undefined) return findFailureCode(cause);
  return error instanceof Error ? error.message : '';
}

/** What this version never leaves on the desktop: it would fail at every start. */
const UNREADABLE_DATA = /^LEGACY_(FENCE_INVALID|FENCE_UNSUPPORTED_DATABASE|SOURCE_RETIRED|TRANSITION_PENDING)$/;

/** A newer version has written the database, or the browser can't open it at all. */
const UNREADABLE_DATABASE = /^(VersionError|UnknownError)$/;

const hasUnreadableData = (error: unknown): boolean =>
  UNREADABLE_DATA.test(findFailureCode(error)) ||
  listCauses(error).some((cause) => cause instanceof DOMException && UNREADABLE_DATABASE.test(cause.name));

interface NoticeOptions {
  storedLocale?: string;
  localeDesired?: string;
  /** There the user can reach the folder in which the page's data lie. */
  isOnDesktop?: boolean;
}

/** Puts a sentence in the loader's place: there is no kernel that could draw a screen, or tell the language. */
export function showStartNotice(error: unknown, { storedLocale, localeDesired, isOnDesktop }: NoticeOptions): void {
  const context = {
    localeDesired,
    browserLocales: navigator.languages,
    supportedLocales: LOCALES,
    defaultLocale: 'en',
  };
  const resolved = resolveLocale(context, storedLocale);
  const locale = LOCALES.find((known) => resolved.status === 'valid' && known === resolved.value) ?? 'en';
  const code = findFailureCode(error);
  const { secondTabWarning, secondTabAdvice, applicationStartFailed, storedDataUnreadable } = messagesDescriptors;
  const reason = isOnDesktop && hasUnreadableData(error) ? storedDataUnreadable : applicationStartFailed;
  const isBesideOther = code === 'LEGACY_COLD_IMPORT_REQUIRED';

  const format = createMessageFormatter(locale, texts[locale]);
  const lines = isBesideOther ? [secondTabWarning, secondTabAdvice] : [reason];
  const sentence = document.createElement('p');
  sentence.textContent = lines.map((line) => format(line)).join('\n');
  const detail = Object.assign(document.createElement('code'), { textContent: code });
  const notice = Object.assign(document.createElement('div'), { role: 'alert' });
  notice.style.cssText =
    'position:fixed;inset:0;display:grid;place-content:center;gap:12px;padding:24px;text-align:center;white-space:pre-line;font:16px/1.5 system-ui,sans-serif';
  notice.append(sentence, detail);
  document.documentElement.lang = locale;
  document.body.replaceChildren(notice);
}
