/*
 * Creates the debug channel that `resolveInitAvailableDevice` extends for its log.
 */
import { createDebugChannel } from '@pelora/features';

export const requesterLogger = createDebugChannel('@pelora/requester-mediastream');
