export { defineSendMessageToPort } from './defineSendMessageToPort';
export type { SerialPortLibrary } from './SerialPortProcessor';
