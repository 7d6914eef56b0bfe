/*
 * Creates the package's debug channel, which modules such as the tone player extend with their own
 * names.
 */
import { createDebugChannel } from '@pelora/features';

export const audioUtilsLogger = createDebugChannel('@pelora/audio-utils');
