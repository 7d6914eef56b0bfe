import { createDebugChannel, enableDebugChannels } from '@pelora/features';

const NAMESPACE = '@pelora/vcs-api';

export const debug = createDebugChannel(NAMESPACE);

/** Switches this output on, and that of all other packages off. */
export const enableDebug = () => enableDebugChannels(NAMESPACE);

/** Switches the output of all packages off. */
export const disableDebug = () => enableDebugChannels(`-${NAMESPACE}`);
