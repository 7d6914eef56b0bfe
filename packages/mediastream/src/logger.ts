/*
 * Creates the debug channel for refused settings and late captures.
 */
import { createDebugChannel } from '@pelora/features';

export const mediaStreamLogger = createDebugChannel('@pelora/mediastream');
