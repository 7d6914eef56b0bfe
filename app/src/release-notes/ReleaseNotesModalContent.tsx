/*
 * Asks the shell for the notes as Markdown and shows a spinner, the notes or a failure text. Each
 * answer is stored with the locale and range it was asked for. Rendering compares these with the
 * props, so a change of either brings back the spinner at once.
 */
import { CaptionBlock, CircularProgressLarge, Markdown } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import type { ReleaseNotesRange, ReleaseRange } from '@pelora/shell-bridge';
import { messagesDescriptors as texts } from '@pelora/translations';
import { useEffect, useState } from 'react';

import { useMessages } from '../shared';

type Props = {
  requestParams: ReleaseRange | undefined;
  isPreview: boolean | undefined;
  /** The shell answers in the page's language. */
  locale: string;
  getReleaseNotes: (range: ReleaseNotesRange) => Promise<string>;
};

const debug = createDebugLogger('ReleaseNotesModalContent');

export function ReleaseNotesModalContent({ requestParams, isPreview, locale, getReleaseNotes }: Props) {
  const formatMessage = useMessages();
  const [answer, setAnswer] = useState<{ locale: string; requestParams: unknown; markdown?: string }>();

  useEffect(() => {
    // Each run has its own flag, cleared by its cleanup. A slow English answer that arrives after
    // the switch to German is thus ignored.
    let isNewest = true;
    const show = (markdown?: string) => {
      if (isNewest) setAnswer({ locale, requestParams, markdown });
    };
    // Spreading an `undefined` range adds no fields. A failure stores an answer without
    // `markdown`, which ends the spinner.
    getReleaseNotes({ ...requestParams, isPreview }).then(show, (error: unknown) => {
      debug('getReleaseNotes, error: ', error);
      show();
    });
    return () => {
      isNewest = false;
    };
  }, [getReleaseNotes, requestParams, isPreview, locale]);

  if (answer?.locale !== locale || answer.requestParams !== requestParams) return <CircularProgressLarge />;
  if (answer.markdown === undefined) return <CaptionBlock>{formatMessage(texts.couldNotGetReleaseNotes)}</CaptionBlock>;
  // Long notes are scrolled by key from here.
  return (
    <div tabIndex={0}>
      <Markdown markdown={answer.markdown} />
    </div>
  );
}
