export { createDialedValueAutocomplete } from './autocomplete/createDialedValueAutocomplete';
export { CallDialPad } from './dialPad/CallDialPad';
export { DialPadGroupCallButton } from './dialPad/DialPadGroupCallButton';
export { DtmfDialPad } from './tonePads/DtmfDialPad';
export { PurgatoryPinPad } from './tonePads/PurgatoryPinPad';
export { ConnectToMeetingModal } from './join/ConnectToMeetingModal';
