/*
 * Connects the sender of the user's status to authorization, calls and the user server, and
 * registers its `goOffline` as a shutdown hook. `reportUserStatus` has to run first, since
 * `reportOfflineAtShutdown` takes the sender that it returns.
 */
import { createUserStatusSender, type UserStatusSender } from '../../user-status';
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
  const create = () =>
    createUserStatusSender({
      hasAvailableAuth: () => parts.hasAvailableRegularAuth() && parts.hasRegularAuthForUserServer(),
      hasCallActive: parts.hasAnyCallActive,
      getServerApi() {
        // Address and token are looked up at each `getServerApi` call. One address serves both the
        // token lookup and the request, so the token goes to the server it was looked up for.
        const serverUrl = parts.userServerApi.getServerUrl();
        const token = parts.getActiveAccessToken(serverUrl);
        const { requestChangeContactStatus } = parts.userServerApi.atServerUrl(serverUrl);
        return { requestChangeContactStatus: ({ status }) => requestChangeContactStatus({ status, token }) };
      },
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
