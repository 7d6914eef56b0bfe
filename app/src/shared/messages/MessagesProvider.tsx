import { createMessageFormatter, type FormatMessage, locale as pageTexts, LOCALES } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { createContext, type ReactNode, useContext, useMemo } from 'react';

type IntlState = { readonly locale: string; readonly messages: Readonly<Record<string, string>> };

const MessagesContext = createContext(createMessageFormatter('en', pageTexts.en));

export function createPageFormatter({ locale, messages }: IntlState): FormatMessage {
  const known = LOCALES.find((candidate) => candidate === locale);
  return createMessageFormatter(locale, { ...messages, ...(known && pageTexts[known]) });
}

/** Lays the page's own texts over the application's, in the language that the user has chosen. */
export const MessagesProvider = observer(function MessagesProvider({
  intlStore: { locale, messages },
  children,
}: {
  intlStore: IntlState;
  children?: ReactNode;
}) {
  const formatMessage = useMemo(() => createPageFormatter({ locale, messages }), [locale, messages]);
  return <MessagesContext value={formatMessage}>{children}</MessagesContext>;
});

/**
 * Formats `messagesDescriptors`, the command palette's texts and the application's. Those of `uiMessagesDescriptors` are
 * formatted by the kit's `useFormatMessage`. Outside the provider it speaks English.
 */
export function useMessages(): FormatMessage {
  return useContext(MessagesContext);
}
