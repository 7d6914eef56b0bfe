import { Button } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { GROUP_CALL_ROUTE, type NavigationStore } from '../../navigation';
import { useMessages } from '../../shared';

type Props = {
  navigationStore: NavigationStore;
  hasAllowGroupCall: () => boolean;
  hasBusyOutgoingCall: () => boolean;
  toGroupCall: () => void;
};

export const DialPadGroupCallButton = observer(function DialPadGroupCallButton({
  navigationStore,
  hasAllowGroupCall,
  hasBusyOutgoingCall,
  toGroupCall,
}: Props) {
  const formatMessage = useMessages();
  if (!hasAllowGroupCall() || hasBusyOutgoingCall()) return null;
  return (
    <Button
      size="smallest"
      color="blue"
      disabled={navigationStore.getRouteById(GROUP_CALL_ROUTE.id)?.disabled}
      onClick={() => toGroupCall()}
    >
      {formatMessage(messagesDescriptors.groupCall)}
    </Button>
  );
});
