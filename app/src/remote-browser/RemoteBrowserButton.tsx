/*
 * Renders an icon button that asks for the remote browser without naming a participant; the dialog
 * is mounted elsewhere and opens on that request.
 */
import { IconButton } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';

import { openRemoteBrowserWithoutParticipant, useMessages } from '../shared';

export function RemoteBrowserButton() {
  const formatMessage = useMessages();
  return (
    <IconButton
      size="medium-small"
      icon="web_asset"
      title={formatMessage(texts.remoteBrowser)}
      onClick={() => openRemoteBrowserWithoutParticipant()}
    />
  );
}
