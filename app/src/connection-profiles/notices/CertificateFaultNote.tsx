import { LinkButton, Text, useFormatMessage } from '@pelora/clients-ui';
import { messagesDescriptors as texts, uiMessagesDescriptors } from '@pelora/translations';

import { useMessages } from '../../shared';
import type { CertificateFault } from '../authorization/ServerCertificateWatch';

function useReason(fault: CertificateFault): string {
  const formatMessage = useMessages();
  const formatUiMessage = useFormatMessage();
  if (fault === 'outOfDate') return formatUiMessage(uiMessagesDescriptors.serverCertificateOutOfDate);
  return formatMessage(fault === 'changed' ? texts.serverCertificateChanged : texts.unconfirmedServerCertificate);
}

type Props = { fault: CertificateFault; onClickEditProfile: () => void };

/** For a card that says that the server is out of reach: why, and the way to the question about its certificate. */
export function CertificateFaultNote({ fault, onClickEditProfile }: Props) {
  const formatMessage = useMessages();
  return (
    <>
      <Text color="gray">{useReason(fault)}</Text>
      <LinkButton type="linkText" size="small" onClick={() => onClickEditProfile()}>
        {formatMessage(texts.connectionConfiguration)}
      </LinkButton>
    </>
  );
}
