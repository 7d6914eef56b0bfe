export const CONFERENCE_NAME_MAX_LENGTH = 127;
export const CONFERENCE_DESCRIPTION_MAX_LENGTH = 1024;
export const CONFERENCE_TEXT_FORBIDDEN_SYMBOLS = ['&', '/', '>', '<'];
export const CONFERENCE_PIN_MAX_LENGTH = 15;
/** Of a PIN that the client makes up. */
export const CONFERENCE_PIN_LENGTH = 7;
/** In minutes. Any other can be typed. */
export const CONFERENCE_DURATIONS = ['15', '30', '60', '90', '120', '180', '240', '300', '360', '480', '720'];
/** A start is proposed on a mark of so many minutes. */
export const START_STEP_MINUTES = 5;
