/*
 * Lists the known headsets: their USB ids, the function that reads a value from their reports, the
 * abilities shown to the user and the settings that steer the controller. Models of one family
 * share a base object, which their entries spread and override. `extractSupportedDevices` narrows
 * the list by the label of a microphone, and several entries may remain.
 */
import {
  getJabraValue,
  getLogitechValue,
  getRocwareValue,
  getYamahaValue,
  type GetValueFromHidSignal,
} from './valueFunctions';

/** What the settings tell the user that a headset can do. */
export type SupportedActions = {
  isMic: boolean;
  isMicInActiveCallOnly: boolean;
  isAnswerAnIncomingCall: boolean;
  isRejectAnIncomingCall: boolean;
  isEndActiveCall: boolean;
};

/** How a device wants to be spoken to. */
export type BufferConfiguration = {
  /** Its call light is always on. */
  isUseCallStateAsBase: boolean;
  /** It shows a ringing call. */
  isAvailableRingState: boolean;
  /** Its buttons answer, reject and end calls. */
  isAvailableCallSignals: boolean;
  /** It takes a mute only after it has been told of the call. */
  isSendMuteAndCallStatesSequently: boolean;
  /** Its mute button works only during a call. */
  isDisabledDeviceBeforeCall: boolean;
  /** It confirms the start of a call. */
  isWaitConfirmSignal: boolean;
};

export type HeadsetDevice = {
  /** Part of the microphone's label. */
  productName: string;
  vendorId: number;
  /**
   * Tells apart models with the same name and vendor: Jabra SPEAK 410 is listed with two product
   * ids.
   */
  productId: number;
  getValueFromHidSignal: GetValueFromHidSignal;
  /**
   * `HeadsetController` doesn't receive these, so a change here doesn't alter how it treats the
   * device. That depends on the two neighbouring fields.
   */
  supportedActions: SupportedActions;
  bufferConfiguration: BufferConfiguration;
};

const HeadsetVendor = { JABRA: 0x0b0e, YAMAHA: 0x0499, LOGITECH: 0x046d, ROCWARE: 0x2e7e };

/**
 * Also what `HeadsetController` falls back on when it is given no configuration. Several entries
 * refer to this same object, so it must not be changed in place.
 */
export const DEFAULT_BUFFER_CONFIGURATION: BufferConfiguration = {
  isUseCallStateAsBase: false,
  isAvailableRingState: true,
  isAvailableCallSignals: true,
  isSendMuteAndCallStatesSequently: false,
  isDisabledDeviceBeforeCall: false,
  isWaitConfirmSignal: true,
};

const ALL_ACTIONS: SupportedActions = {
  isMic: true,
  isMicInActiveCallOnly: true,
  isAnswerAnIncomingCall: true,
  isRejectAnIncomingCall: true,
  isEndActiveCall: true,
};

/**
 * Lacks `productName` and `productId`; each entry of the family adds its own.
 */
const jabra = {
  vendorId: HeadsetVendor.JABRA,
  getValueFromHidSignal: getJabraValue,
  supportedActions: ALL_ACTIONS,
  bufferConfiguration: DEFAULT_BUFFER_CONFIGURATION,
};

const yamaha = {
  vendorId: HeadsetVendor.YAMAHA,
  getValueFromHidSignal: getYamahaValue,
  supportedActions: { ...ALL_ACTIONS, isMicInActiveCallOnly: false, isRejectAnIncomingCall: false },
  bufferConfiguration: DEFAULT_BUFFER_CONFIGURATION,
};

/**
 * A nested object in an entry replaces that of the base as a whole. The YVC-1000 therefore spreads
 * `yamaha.supportedActions` again, to keep the two actions already turned off there while it turns
 * off two more. The settings work together: the Zone Receiver isn't told when a call starts, ends
 * or rings, and the call bit reaches it with the next mute change during the call.
 */
const SUPPORTED_DEVICES: readonly HeadsetDevice[] = [
  {
    productName: 'ROCWARE RC10',
    vendorId: HeadsetVendor.ROCWARE,
    productId: 0x0c29,
    getValueFromHidSignal: getRocwareValue,
    supportedActions: { ...ALL_ACTIONS, isMicInActiveCallOnly: false },
    bufferConfiguration: {
      ...DEFAULT_BUFFER_CONFIGURATION,
      isUseCallStateAsBase: true,
      isAvailableRingState: false,
      isSendMuteAndCallStatesSequently: true,
      isWaitConfirmSignal: false,
    },
  },
  { ...jabra, productName: 'Jabra SPEAK 410', productId: 0x0410 },
  { ...jabra, productName: 'Jabra SPEAK 410', productId: 0x0412 },
  { ...jabra, productName: 'Jabra SPEAK 510', productId: 0x0420 },
  { ...yamaha, productName: 'Yamaha YVC-200', productId: 0x402d },
  { ...yamaha, productName: 'Yamaha YVC-300', productId: 0x4023 },
  { ...yamaha, productName: 'Yamaha YVC-330', productId: 0x4037 },
  {
    ...yamaha,
    productName: 'Yamaha YVC-1000',
    productId: 0x4021,
    supportedActions: { ...yamaha.supportedActions, isAnswerAnIncomingCall: false, isEndActiveCall: false },
  },
  {
    productName: 'Logi',
    vendorId: HeadsetVendor.LOGITECH,
    productId: 0x0898,
    getValueFromHidSignal: getLogitechValue,
    supportedActions: { ...ALL_ACTIONS, isMicInActiveCallOnly: false, isRejectAnIncomingCall: false },
    bufferConfiguration: {
      ...DEFAULT_BUFFER_CONFIGURATION,
      isAvailableRingState: false,
      isWaitConfirmSignal: false,
    },
  },
  {
    productName: 'Zone Receiver',
    vendorId: HeadsetVendor.LOGITECH,
    productId: 0x0a90,
    getValueFromHidSignal: getLogitechValue,
    supportedActions: {
      isMic: false,
      isMicInActiveCallOnly: true,
      isAnswerAnIncomingCall: false,
      isRejectAnIncomingCall: false,
      isEndActiveCall: false,
    },
    bufferConfiguration: {
      ...DEFAULT_BUFFER_CONFIGURATION,
      isAvailableRingState: false,
      isAvailableCallSignals: false,
      isDisabledDeviceBeforeCall: true,
      isWaitConfirmSignal: false,
    },
  },
];

/** The devices that a microphone with this label may belong to. */
export function extractSupportedDevices(microphoneLabel: string): HeadsetDevice[] {
  // Upper and lower case don't matter, and the name may stand anywhere in the label. "Jabra SPEAK
  // 410 USB" yields two entries, 0x0410 and 0x0412. "Logitech Zone Receiver" also yields two,
  // since it contains "Logi" as well. A label without a known name gives an empty array.
  const label = microphoneLabel.toLowerCase();
  return SUPPORTED_DEVICES.filter(({ productName }) => label.includes(productName.toLowerCase()));
}
