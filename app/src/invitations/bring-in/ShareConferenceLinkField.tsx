/*
 * Shows a conference's link in a read-only field with a button that copies it. The link is built
 * from the props on each render. A copy that succeeds raises a timed flag that changes the
 * button's text, and one that fails is only logged.
 */
import './ShareConferenceLinkField.css';

import { Button, Field, Icon, useTimedFlag } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { messagesDescriptors as texts } from '@pelora/translations';
import { copyToClipboard } from '@pelora/utils';
import { useId } from 'react';

import { useMessages } from '../../shared';
import type { ConferenceLink } from '../contracts';
import { createConferenceUrl } from '../link/createConferenceUrl';

const DONE_MS = 5000;

const logFailure = createDebugLogger('ShareField').resolveDebugByMessage('failed to copy');

export function ShareConferenceLinkField(conferenceLink: ConferenceLink) {
  const formatMessage = useMessages();
  // Ties the caption to the field, and stays unique when the page has several such fields.
  const id = useId();
  const [isDone, showDone] = useTimedFlag(false, DONE_MS);
  const link = createConferenceUrl(conferenceLink);

  const copy = () => {
    // `logFailure` is the second argument of `then`, so it hears a rejected copy but not an error
    // thrown in the success handler.
    copyToClipboard(link).then(() => {
      // A second copy doesn't prolong the first one's confirmation.
      if (!isDone) showDone();
    }, logFailure);
  };

  return (
    <div className="share-link">
      <label className="share-link__caption" htmlFor={id}>
        {formatMessage(texts.shareLinkToInviteOtherUsers)}
      </label>
      <Field
        readOnly
        rounded
        withoutLine
        background="gray"
        id={id}
        value={link}
        leftIcon={<Icon icon="link" size="lessened" />}
        button={
          <Button unelevated rounded size="smallest" color="blue" onClick={copy}>
            {formatMessage(isDone ? texts.done : texts.copy)}
          </Button>
        }
      />
    </div>
  );
}
