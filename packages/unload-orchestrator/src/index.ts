export { UnloadOrchestrator, type CloseHandlerOptions, type UnloadOrchestratorOptions } from './UnloadOrchestrator';
