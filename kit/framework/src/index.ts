export type { Callbacks, ExecutableAction, StorePublicApi } from './contracts';
