/*
 * Creates the debug channel for failed starts and worklet trouble.
 */
import { createDebugChannel } from '@pelora/features';

export const noiseSuppressionLogger = createDebugChannel('@pelora/noise-suppression');
