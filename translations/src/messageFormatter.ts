import { IntlMessageFormat } from 'intl-messageformat';

import { isolateDirection } from './isolateDirection';
import { fillInTexts, type MessageDescriptor, type MessageValues } from './messageDescriptor';

/** Reports texts that begin with "[Intl] ". */
export type IntlReporters = {
  /** A user sees an id or an unfilled text. */
  onError?: (report: string) => void;
  /** The descriptor's default message stands in for a missing text. */
  onWarn?: (report: string) => void;
};

export type FormatMessage = (descriptor: MessageDescriptor, values?: MessageValues) => string;

type Messages = Readonly<Record<string, string>>;

/**
 * Values as the ICU formatter wants them: it refuses a text when a value is left out, but callers may leave out any.
 * A missing value shows as nothing and selects the branch `undefined`.
 */
function lenient(values: MessageValues) {
  return new Proxy<Record<string, string | number | undefined>>(
    {},
    {
      has: () => true,
      get(_, name: string) {
        const value = Object.hasOwn(values, name) ? values[name] : undefined;
        if (value == null) return undefined;
        return typeof value === 'number' ? value : isolateDirection(String(value));
      },
    },
  );
}

/** A value that shows as nothing would leave its blank behind, in front of a full stop. */
function closeGaps(message: string, values: MessageValues): string {
  const closed = message.replace(/(?<=[^\s:：])\s+\{(\w+)\}(?=[.。])/g, (gap, name: string) =>
    (values[name] ?? '') === '' ? '' : gap,
  );
  return closed === message ? message : closeGaps(closed, values);
}

/** Formats ICU messages of one language. It never throws: what can't be formatted shows as it is written. */
export function createMessageFormatter(
  locale: string,
  messages: Messages,
  { onError = console.error, onWarn = console.warn }: IntlReporters = {},
): FormatMessage {
  const parsed = new Map<string, IntlMessageFormat>();

  function parse(text: string) {
    const message = parsed.get(text) ?? new IntlMessageFormat(text, locale, undefined, { ignoreTag: true });
    parsed.set(text, message);
    return message;
  }

  return ({ id, defaultMessage }, values = {}) => {
    const text = Object.hasOwn(messages, id) ? messages[id] : undefined;
    if (text === undefined) {
      const report = defaultMessage === undefined ? onError : onWarn;
      report(`[Intl] No text for "${id}" in ${locale}`);
    }
    const message = text ?? defaultMessage ?? id;
    // Most texts are plain, and need none of the formatter's rules.
    if (!/['{}]/.test(message)) return message;
    try {
      const filled = fillInTexts(values, messages);
      return String(parse(closeGaps(message, filled)).format(lenient(filled)));
    } catch (error) {
      onError(`[Intl] Can't format "${id}" in ${locale}: ${String(error)}`);
      return message;
    }
  };
}

/** The formatter of one channel: it is kept until the language or the table is another one. */
export function createFormatterCache(reporters?: IntlReporters) {
  let last: { locale: string; messages: Messages; formatMessage: FormatMessage } | undefined;

  return (locale: string, messages: Messages): FormatMessage => {
    if (last?.locale !== locale || last.messages !== messages)
      last = { locale, messages, formatMessage: createMessageFormatter(locale, messages, reporters) };
    return last.formatMessage;
  };
}
