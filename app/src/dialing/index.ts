export type * from './contracts';
export { createConnectionDialedSettingsStore } from './dialedValue/dialedSettings';
export { readDialedValue } from './dialedValue/grammar';
export * from './dialPad/dialField';
export * from './dialPad/DialFieldButtons';
export { dialPinInPurgatory } from './dialPinInPurgatory';
export type { ConnectToMeetingModalProps } from './join/ConnectToMeetingModal';
