/*
 * Places captions that may wrap inside an `IndentationContainer`, which sets their distance from
 * what is around them. The message for an empty search is a `CaptionBlock` with a translated text.
 */
import type { ReactNode } from 'react';

import { IndentationContainer } from '../../blocks/IndentationContainer/IndentationContainer';
import { useFormatMessage } from '../../translations/TranslationsContext';
import { Caption } from '../Caption/Caption';

/** A quiet text in the place of a list, for instance. */
export function CaptionBlock({ children }: { children?: ReactNode }) {
  return (
    <IndentationContainer>
      <Caption nowrap={false}>{children}</Caption>
    </IndentationContainer>
  );
}

/**
 * Takes its text from the translations by id, so a new language needs an entry for
 * `noSearchMatches`.
 */
export function NoSearchMatches() {
  const formatMessage = useFormatMessage();
  return <CaptionBlock>{formatMessage({ id: 'noSearchMatches' })}</CaptionBlock>;
}

/** Explains the field above. */
export function CaptionHint({ children, isLeftIndent = false }: { children?: ReactNode; isLeftIndent?: boolean }) {
  // Bottom and right indents are off and the top one is small; the left one is added only on
  // request.
  return (
    <IndentationContainer topSize="small" leftSize="small" bottom={false} right={false} left={isLeftIndent}>
      <Caption nowrap={false}>{children}</Caption>
    </IndentationContainer>
  );
}
