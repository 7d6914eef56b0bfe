import { hasFailAuthError, type ServerApi } from '@pelora/vcs-api';

import type { ConnectionSettings } from '../contracts';
import { CHECK_AUTH_API_URL } from './ProfileChecks';

type Ports = {
  serverApi: Pick<ServerApi, 'checkAuth'>;
  connectionSettingsStore: Pick<ConnectionSettings, 'currentConnectionProfile'>;
};

/**
 * Asks the current profile's server once whether it refuses the stored login. No clear answer is no refusal, and neither
 * is one to a login that the user has changed meanwhile.
 */
export const resolveHasRefusedLogin =
  ({ serverApi, connectionSettingsStore: settings }: Ports) =>
  async (): Promise<boolean> => {
    const profile = settings.currentConnectionProfile;
    if (!profile?.isEnteredCredentials) return false;
    const { sipServerUrl: serverUrl, enteredName: name, enteredPassword: password } = profile;
    try {
      await serverApi.checkAuth({ CHECK_AUTH_API_URL })({ serverUrl, name, password }).promise;
      return false;
    } catch (error) {
      const isInUse = settings.currentConnectionProfile === profile && profile.enteredPassword === password;
      return isInUse && hasFailAuthError(error);
    }
  };
