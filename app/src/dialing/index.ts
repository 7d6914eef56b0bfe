export type * from './contracts';
export { createConnectionDialedSettingsStore } from './dialedValue/dialedSettings';
export * from './dialPad/dialField';
export * from './dialPad/DialFieldButtons';
export { dialPinInPurgatory } from './dialPinInPurgatory';
export type { ConnectToMeetingModalProps } from './join/ConnectToMeetingModal';
