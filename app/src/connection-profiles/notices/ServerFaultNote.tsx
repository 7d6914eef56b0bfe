/*
 * Puts the reason for a fault into words and adds a link that hands the user on to the profile
 * form through onClickEditProfile.
 */
import { LinkButton, Text, useFormatMessage } from '@pelora/clients-ui';
import { messagesDescriptors as texts, uiMessagesDescriptors } from '@pelora/translations';

import { useMessages } from '../../shared';
import type { CertificateFault } from '../authorization/ServerCertificateWatch';

type Props = { fault: CertificateFault | 'noAnswer'; onClickEditProfile: () => void };

/**
 * The texts come from two catalogues, each with its own formatter. Both hooks are called before
 * the first return, because React needs the same hooks in the same order at each render.
 */
function useReason(fault: Props['fault']): string {
  const formatMessage = useMessages();
  const formatUiMessage = useFormatMessage();
  if (fault === 'noAnswer') return formatMessage(texts.serverIsNotResponding);
  if (fault === 'outOfDate') return formatUiMessage(uiMessagesDescriptors.serverCertificateOutOfDate);
  // Any fault not named above ends here as an unconfirmed certificate, so a new kind needs its own
  // branch before this line.
  return formatMessage(fault === 'changed' ? texts.serverCertificateChanged : texts.unconfirmedServerCertificate);
}

/** For a card that tells of connecting to a server out of reach: why, and the way to its address and its certificate. */
export function ServerFaultNote({ fault, onClickEditProfile }: Props) {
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
