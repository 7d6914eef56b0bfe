export type { MessageDescriptor } from './messageDescriptor';
