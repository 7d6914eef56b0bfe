/*
 * Makes the debug logger that the board's modules share.
 */
import { createDebugLogger } from '@pelora/features';

export const whiteboardLogger = createDebugLogger('WhiteBoard');
