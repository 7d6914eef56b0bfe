export type { Result } from './kit/result';
