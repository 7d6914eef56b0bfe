/*
 * Shows one chip for each connection the user has joined as a spectator, and nothing at all
 * without a call screen.
 */
import { Chip } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../../shared';
import { hasCallPresence, hasCallScreen } from '../conditions';
import { CONNECTION_KINDS, getConnection, type WithStores } from '../stores';

export const SpectatorBannerContent = observer(function SpectatorBannerContent({ stores }: WithStores) {
  const formatMessage = useMessages();
  if (!hasCallScreen(stores)) return null;
  // Presence is tested first, so a connection without it is not asked for its snapshot. With no
  // match the empty `status` region stays mounted, and screen readers can announce a chip added
  // later.
  const watching = CONNECTION_KINDS.filter(
    (kind) =>
      hasCallPresence(stores, kind) && getConnection(stores, kind).state.getCallSessionSnapshot().isSpectatorAny,
  );
  return (
    <div className="call-workspace__banners" role="status">
      {watching.map((kind) => (
        <Chip key={kind} isRound color="dark-orange" size="medium">
          {formatMessage(texts.youAreConnectedAsSpectator)}
        </Chip>
      ))}
    </div>
  );
});
