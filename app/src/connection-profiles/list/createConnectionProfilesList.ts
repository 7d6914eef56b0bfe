import type { ConnectionSettings } from '../contracts';

export type ConnectionProfilesListPorts = {
  connectionSettingsStore: ConnectionSettings;
  userConnection: Record<'hasConnected' | 'hasConnecting' | 'hasDisconnecting' | 'hasDisconnected', () => boolean>;
  navigateToAddProfile: () => void;
  navigateToEditProfile: (uuid: string) => void;
};

export type ConnectionProfileListItem = {
  uuid: string;
  profileName: string;
  /** Only the current profile has one. */
  connection?: 'inTransition' | 'connected' | 'disconnected';
};

/** The rows of the list. They follow from the settings and the user connection, so the list keeps nothing itself. */
export function createConnectionProfilesList({
  connectionSettingsStore: settings,
  userConnection,
}: Pick<ConnectionProfilesListPorts, 'connectionSettingsStore' | 'userConnection'>) {
  const getConnection = (): ConnectionProfileListItem['connection'] => {
    // Without an account there is nothing to keep connected.
    if (settings.isAnonymousUserProfile) return 'connected';
    if (userConnection.hasConnecting() || userConnection.hasDisconnecting()) return 'inTransition';
    if (userConnection.hasConnected()) return 'connected';
    return userConnection.hasDisconnected() ? 'disconnected' : undefined;
  };
  return {
    getProfiles: (): ConnectionProfileListItem[] =>
      settings.getConnectionProfiles().map(({ uuid, profileName }) => ({
        uuid,
        profileName,
        connection: settings.hasCurrentConnectionProfile({ uuid }) ? getConnection() : undefined,
      })),
    setCurrentProfile: (uuid: string) => settings.setCurrentConnectionProfile({ uuid }),
  };
}
