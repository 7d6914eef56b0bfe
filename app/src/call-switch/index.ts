export type * from './contracts';
export { createCallSwitchCoreApi } from './port/createCallSwitchCoreApi';
export { createCallSwitchStore } from './store/createCallSwitchStore';
