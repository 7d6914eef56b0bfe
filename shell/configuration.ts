import { CLIENT_VERSION } from '@pelora/shell-bridge';

/** Built into the client: what it is called and how it presents itself. */
export const configuration = {
  name: 'Pelora Desktop',
  version: CLIENT_VERSION,
  userAgent: 'PeloraDesktop',
  deepLinkingProtocol: 'pelora',
  appId: 'pelora.client',
} as const;

/** As the system knows the client: the name of its folders, of its tray icon and on its notifications. */
export const PRODUCT_NAME = 'PeloraDesktop';
