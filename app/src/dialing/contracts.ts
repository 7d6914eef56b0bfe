import type { DialedCall } from '../calls';

export type DialedValueError =
  'invalidConferenceNumber' | 'domainNameTooLong' | 'serverURLInvalid' | 'pinIsNotValid' | 'fieldIsRequired';

/**
 * What has been dialled. The page has one of these: what it holds decides the kind of call, its server and its PIN.
 * Screens edit a copy of it.
 */
export interface ConnectionDialedSettings extends DialedCall {
  /** As it was typed, but for the characters that no number has. */
  readonly dialedValue: string;
  /** The same as conference@server#PIN, also where a link was given. */
  readonly parsedDialedValue: string;
  readonly error: DialedValueError | undefined;
  readonly isRequiredPin: boolean;
  readonly isValidUrlOrIp: boolean;
  readonly isValidSipServerUrl: boolean;
  readonly isDialedConferenceOnly: boolean;
  /** Holds for the empty value too. */
  readonly isDialedConferenceWithUrlOrIp: boolean;
  resetDialedValue(): void;
}
