export type * from './contracts';
export { createCallMediaCoordinatorFromCore, type CallMediaInputs } from './core/createCallMediaCoordinatorFromCore';
