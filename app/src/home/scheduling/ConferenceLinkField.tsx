/*
 * Shows the link for joining a conference in a read-only field with a copy button.
 */
import { Field, IconButton } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { copyToClipboard } from '@pelora/utils';

import { type ConferenceLink, CopyWithTooltip, createConferenceUrl } from '../../invitations';
import { useMessages } from '../../shared';

/**
 * Kept at module level because it is passed as a component: one created inside the field's render
 * would be a new type each time and be remounted.
 */
function CopyButton({ onClick }: { onClick: () => void }) {
  const formatMessage = useMessages();
  return (
    <IconButton
      size="medium"
      icon="content_copy"
      title={formatMessage(texts.copy)}
      blurAfterClick={false}
      onClick={onClick}
    />
  );
}

export function ConferenceLinkField(conferenceLink: ConferenceLink) {
  const formatMessage = useMessages();
  // Built once per render, so the text shown and the text copied are the same.
  const link = createConferenceUrl(conferenceLink);
  return (
    <Field
      readOnly
      outlined
      label={formatMessage(texts.linkToJoin)}
      value={link}
      button={<CopyWithTooltip placement="bottom-end" Anchor={CopyButton} onCopy={() => copyToClipboard(link)} />}
    />
  );
}
