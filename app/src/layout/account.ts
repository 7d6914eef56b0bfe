import { getInitialsFromName, isValidString } from '@pelora/utils';

/** Who the user is, and where they are connected. */
export type Account = {
  displayName?: string;
  /** The user of the connection, else the number that has signed in. */
  name?: string;
  authUserNumber?: string;
  sipServerUrl?: string;
  isRegisteredUser: boolean;
  isConnected: boolean;
  isReadyForConnection: boolean;
};

export function getAccountStatus({ isRegisteredUser, isConnected, isReadyForConnection }: Account) {
  if (isRegisteredUser) return isConnected ? 'active' : 'inactive';
  return isReadyForConnection ? 'connected' : 'disconnected';
}

export function getAccountInitials({ displayName, isRegisteredUser, authUserNumber }: Account): string | undefined {
  const name = [displayName, isRegisteredUser ? authUserNumber : undefined].find(isValidString);
  return (name && getInitialsFromName(name)) || undefined;
}
