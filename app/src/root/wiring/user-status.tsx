import { createUserStatusSender, type UserStatus, type UserStatusSender } from '../../user-status';
import type { Needs } from '../parts';

declare module '../parts' {
  interface Parts {
    userStatusSender: UserStatusSender;
  }
}

export function reportUserStatus(
  parts: Needs<
    | 'constructOwned'
    | 'hasAvailableRegularAuth'
    | 'hasRegularAuthForUserServer'
    | 'hasAnyCallActive'
    | 'userServerApi'
    | 'getActiveAccessToken'
  >,
): Needs<'userStatusSender'> {
  const { userServerApi } = parts;
  const keepAccess = () => {
    const serverUrl = userServerApi.getServerUrl();
    const token = parts.getActiveAccessToken(serverUrl);
    const { requestChangeContactStatus } = userServerApi.atServerUrl(serverUrl);
    return {
      requestChangeContactStatus: ({ status }: { status: UserStatus }) => requestChangeContactStatus({ status, token }),
    };
  };
  const create = () =>
    createUserStatusSender({
      hasAvailableAuth: () => parts.hasAvailableRegularAuth() && parts.hasRegularAuthForUserServer(),
      hasCallActive: parts.hasAnyCallActive,
      serverApi: { requestChangeContactStatus: userServerApi.requestChangeContactStatus, keepAccess },
    });
  return { userStatusSender: parts.constructOwned(create) };
}

/** Before the connections end: afterwards there is neither a server nor a token to say it with. */
export function reportOfflineAtShutdown({
  addShutdownHook,
  userStatusSender,
}: Needs<'addShutdownHook' | 'userStatusSender'>): void {
  addShutdownHook(userStatusSender.goOffline);
}
