/*
 * Creates the debug channel that the headset code logs to.
 */
import { createDebugChannel } from '@pelora/features';

export const hardwareLogger = createDebugChannel('@pelora/hardware-connector');
