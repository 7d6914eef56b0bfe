import { removeDeprecatedSymbols, trimTextWhenStartsWithSpace } from '@pelora/utils';

/** They would break the name on its way through SIP. */
export const DISPLAY_NAME_DEPRECATED_SYMBOLS = String.raw`^;,"+$%\/'|@)([]{}><→`;

export const NAME_MIN_LENGTH = 2;
const NAME_MAX_BYTES = 200;

export const isNameTooLong = (name: string) => new TextEncoder().encode(name).length > NAME_MAX_BYTES;

export function cleanDisplayName(displayName: string): string {
  return trimTextWhenStartsWithSpace(removeDeprecatedSymbols(displayName, DISPLAY_NAME_DEPRECATED_SYMBOLS));
}

/** The id of the message that says what is wrong with the name. */
export function findDisplayNameError(displayName: string | undefined) {
  if (!displayName) return 'fieldIsRequired';
  if (isNameTooLong(displayName)) return 'displayNameIsTooLong';
  // Spaces at its ends are dropped when it is stored.
  if (displayName.trim().length < NAME_MIN_LENGTH) return 'minimumTwoCharacters';
  if (/[;,"'|@()\n\r\t]/.test(displayName)) return 'displayNameContainsDeprecatedSymbols';
  return undefined;
}
