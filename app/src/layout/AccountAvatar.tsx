import { UserAvatar } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';

import { type Account, getAccountInitials, getAccountStatus } from './account';

export const AccountAvatar = observer(function AccountAvatar({ getAccount }: { getAccount(): Account }) {
  const account = getAccount();
  return (
    <UserAvatar status={getAccountStatus(account)} statusPosition="bottom">
      {getAccountInitials(account)}
    </UserAvatar>
  );
});
