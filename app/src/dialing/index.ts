export type * from './contracts';
export { createConnectionDialedSettingsForm, createConnectionDialedSettingsStore } from './dialedValue/dialedSettings';
export { conferenceUrlToDialedValue } from './dialedValue/grammar';
export * from './dialPad/dialField';
export * from './dialPad/DialFieldButtons';
export { dialPinInPurgatory } from './dialPinInPurgatory';
export type { ConnectToMeetingModalProps } from './join/ConnectToMeetingModal';
