import { Fab } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';

import { useMessages } from '../../shared';

type Props = { isDisabled?: boolean; onClick: () => void };

export function DialFieldCallButton({ isDisabled, onClick }: Props) {
  const title = useMessages()(messagesDescriptors.call);
  return (
    <Fab
      smallest
      flat
      color="primary"
      icon="call"
      shape="rounded-square"
      title={title}
      disabled={isDisabled}
      onClick={onClick}
    />
  );
}

export function DialFieldResetButton({ isDisabled, onClick }: Props) {
  const title = useMessages()(messagesDescriptors.reset);
  return <Fab smallest flat color="transparent" icon="clear" title={title} disabled={isDisabled} onClick={onClick} />;
}
