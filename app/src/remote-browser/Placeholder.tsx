/*
 * Fills a dialog while it has no content to show. Both states share one wrapper with the role
 * status, so assistive technology can announce the failure text when it takes the place of the
 * spinner.
 */
import { CircularProgress, createBlock, useFormatMessage } from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import type { ReactNode } from 'react';

const block = createBlock('remote-browser');

/** Stands in the middle of a dialog in place of its content. */
export function Placeholder({ children }: { children: ReactNode }) {
  return (
    <div className={block.element('placeholder')} role="status">
      {children}
    </div>
  );
}

export function Loading() {
  return (
    <Placeholder>
      <CircularProgress active size="large" color="primary" />
    </Placeholder>
  );
}

export function LoadFailure() {
  const formatMessage = useFormatMessage();
  return <Placeholder>{formatMessage(texts.failedToGetData)}</Placeholder>;
}
