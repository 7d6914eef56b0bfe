export type { KeyHandler, KeyHandlerOptions } from './ActionOrchestrator';
export {
  createActionOrchestratorsFromDocumentEvents,
  createManagedActionOrchestratorsFromDocumentEvents,
  type KeyboardActionsOrchestrator,
} from './createKeyboardActionsOrchestrator';
