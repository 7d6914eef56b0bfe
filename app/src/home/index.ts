export type * from './contracts';
export { QuickStart } from './screen/QuickStart';
