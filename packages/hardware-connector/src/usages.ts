const TELEPHONY_PAGE = 0x0b_0000;
const LED_PAGE = 0x08_0000;
const BUTTON_PAGE = 0x09_0000;

/** The lights of a headset. */
export const HeadsetOutputUsage = {
  MUTE: LED_PAGE + 0x09,
  /** "Off-Hook". */
  CALL: LED_PAGE + 0x17,
  RING: LED_PAGE + 0x18,
} as const;

/** The buttons of a headset, and what it tells of the line. */
export const HeadsetInputUsage = {
  PROGRAMMABLE_BUTTON: TELEPHONY_PAGE + 0x07,
  HOOK_SWITCH: TELEPHONY_PAGE + 0x20,
  FLASH: TELEPHONY_PAGE + 0x21,
  REDIAL: TELEPHONY_PAGE + 0x24,
  MUTE: TELEPHONY_PAGE + 0x2f,
  LINE_IS_BUSY: TELEPHONY_PAGE + 0x97,
  REJECT: BUTTON_PAGE + 7,
  /** Of a page that belongs to one maker. */
  HEADSET_MUTE: 0xff53_0004,
} as const;
