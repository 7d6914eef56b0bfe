import type { DirectoryConfiguration } from '@pelora/shell-bridge';

import { PRODUCT_NAME } from '../configuration';

const ARG_PRACTICE = '--practice';

interface Account {
  login: string;
  password: string;
  name: string;
}

/**
 * A start on the practice server, if this is one. The account that the start script names reaches the page as the
 * directory system's would, and so replaces every stored profile: that is why such a start has a folder of its own.
 */
export function readPracticeStart(argv: readonly string[], environment: NodeJS.ProcessEnv) {
  if (!argv.includes(ARG_PRACTICE)) return undefined;
  const { PELORA_SERVER: server, PELORA_ACCOUNT: account } = environment;
  return {
    hostOptions: {
      folderName: `${PRODUCT_NAME}-practice`,
      // A link finds the running client by its folder.
      command: [...argv.slice(0, 2), ARG_PRACTICE],
      // The desktop's menu still names a client that was killed, and its server has gone with it.
      isForRunningClient: !account,
    },
    configORMA: server && account ? toDirectoryRecord(server, JSON.parse(account) as Account) : undefined,
  };
}

function toDirectoryRecord(server: string, { login, password, name }: Account): DirectoryConfiguration {
  // A new profile each time: the restarted server knows no token of the last one.
  const objID = crypto.randomUUID();
  const settings = { phoneNumber: login, pswd: password, serverIP: server, spostname: name, objID };
  return { settings, keepsDisplayName: true };
}
