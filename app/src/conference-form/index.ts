export type * from './contracts';
export * from './limits';
