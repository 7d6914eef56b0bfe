import { LinkButton, Text } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';

import { useMessages } from '../../shared';

/** For a card that says that the server is out of reach: why, and the way to the question about its certificate. */
export function CertificateChange({ onClickEditProfile }: { onClickEditProfile: () => void }) {
  const formatMessage = useMessages();
  return (
    <>
      <Text color="gray">{formatMessage(texts.serverCertificateChanged)}</Text>
      <LinkButton type="linkText" size="small" onClick={() => onClickEditProfile()}>
        {formatMessage(texts.connectionConfiguration)}
      </LinkButton>
    </>
  );
}
