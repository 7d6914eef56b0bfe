import { mkdirSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

export interface UserFolders {
  /** Settings, logs and the page's storage. */
  userData: string;
  logs: string;
  /** Where the browser keeps what the page stores. */
  profile: string;
  /** Where the desktop looks for the user's own programs. */
  applications: string;
}

/** This user's folders of the client, made if they are missing, and closed to other users. */
export function prepareFolders(name: string, environment: NodeJS.ProcessEnv): UserFolders {
  const userData = join(environment.XDG_CONFIG_HOME || join(homedir(), '.config'), name);
  const logs = join(userData, 'logs');
  const profile = join(userData, 'browser');
  for (const folder of [userData, logs, profile]) mkdirSync(folder, { recursive: true, mode: 0o700 });
  return { userData, logs, profile, applications: environment.XDG_DATA_HOME || join(homedir(), '.local/share') };
}
