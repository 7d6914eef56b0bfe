import { conferenceUrlToDialedValue, OWN_SCHEME } from '../dialedValue/grammar';

/** Whether a text that happens to be on the clipboard is meant to be called: a link or a number. */
export const isPasteDialable = (text: string): boolean =>
  conferenceUrlToDialedValue(text) !== text ||
  text.startsWith(OWN_SCHEME) ||
  (text.trim() !== '' && !Number.isNaN(Number(text)));
