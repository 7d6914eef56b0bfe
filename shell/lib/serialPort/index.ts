export { defineSendMessageToPort } from './defineSendMessageToPort';
export type { SerialPort, SerialPortLibrary } from './SerialPortProcessor';
