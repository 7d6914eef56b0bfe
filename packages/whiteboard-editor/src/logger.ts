/*
 * Creates the debug logger that the editor's modules can share under one name.
 */
import { createDebugLogger } from '@pelora/features';

export const editorLogger = createDebugLogger('WhiteboardEditor');
