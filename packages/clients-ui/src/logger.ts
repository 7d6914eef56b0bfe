import { createDebugChannel } from '@pelora/features';

/** Where the components tell how they work, for whoever looks into them. */
export const clientsUiLogger = createDebugChannel('@pelora/clients-ui');
