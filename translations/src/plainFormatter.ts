import { isolateDirection } from './isolateDirection';
import { fillInTexts, type MessageDescriptor, type MessageValues } from './messageDescriptor';

type IntlConfig = {
  locale: string;
  messages: Readonly<Record<string, string>>;
  defaultLocale: string;
  /** Gets texts that begin with "[Intl] ". */
  onError?: (report: string) => void;
};

/**
 * Puts each value in the place of its first placeholder. Plural and select forms stay as they are.
 * One pass over the message: names sent by other people may hold braces and dollar signs.
 */
export function format(message: string, values?: MessageValues | null): string {
  const open = new Map(Object.entries(values ?? {}).filter(([, value]) => value != null));
  return message.replaceAll(/\{([^{}]+)\}/g, (placeholder, name: string) => {
    if (!open.has(name)) return placeholder;
    const value = isolateDirection(String(open.get(name)));
    open.delete(name);
    return value;
  });
}

/**
 * The shell's formatter, for menus, dialogs and system notifications. It never throws, though texts and values of
 * notifications come from the page.
 */
export function formatMessage(
  { locale, messages, defaultLocale, onError = console.error }: IntlConfig,
  { id, defaultMessage }: MessageDescriptor,
  values?: MessageValues | null,
): string {
  const text = Object.hasOwn(messages, id) ? messages[id] : undefined;
  const message = text ?? defaultMessage ?? id;
  if (import.meta.env.PROD && Object.keys(values ?? {}).length === 0) return message;

  if (text === undefined) {
    const shown = defaultMessage === undefined ? 'id' : `default message (${defaultLocale})`;
    onError(`[Intl] No text for "${id}" in ${locale}, its ${shown} is shown`);
  }
  try {
    return format(message, values && fillInTexts(values, messages));
  } catch (error) {
    onError(`[Intl] Can't format "${id}" in ${locale}: ${String(error)}`);
    return message;
  }
}
