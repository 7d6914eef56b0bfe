/*
 * Shows the current account's initials with a labelled status mark. The account is read through a
 * getter during the render, so the observer follows the observable state behind it.
 */
import { UserAvatar } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../shared';
import { type Account, getAccountInitials, getAccountStatus } from './account';

/**
 * Key and wording differ: `active` reads as a connected account, but `connected` as a guest.
 */
const STATUS_TEXTS = {
  active: texts.accountIsConnected,
  inactive: texts.accountIsNotConnected,
  connected: texts.accountIsGuest,
  disconnected: texts.accountIsNotSetUp,
};

export const AccountAvatar = observer(function AccountAvatar({ getAccount }: { getAccount(): Account }) {
  const formatMessage = useMessages();
  const account = getAccount();
  const status = getAccountStatus(account);
  return (
    <UserAvatar status={status} statusLabel={formatMessage(STATUS_TEXTS[status])} statusPosition="bottom">
      {getAccountInitials(account)}
    </UserAvatar>
  );
});
