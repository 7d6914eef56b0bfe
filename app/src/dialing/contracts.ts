export type DialedValueError =
  'invalidConferenceNumber' | 'domainNameTooLong' | 'serverURLInvalid' | 'pinIsNotValid' | 'fieldIsRequired';

/**
 * What has been dialled. The page has one of these: what it holds decides the kind of call, its server and its PIN.
 * Screens edit a copy of it.
 */
export interface ConnectionDialedSettings {
  /** As it was typed, but for the characters that no number has. */
  readonly dialedValue: string;
  /** The same as conference@server#PIN, also where a link was given. */
  readonly parsedDialedValue: string;
  readonly conference: string | undefined;
  readonly pin: string | undefined;
  /** The server that the value names, if it names one. */
  readonly sipServerUrl: string | undefined;
  readonly error: DialedValueError | undefined;
  readonly isValid: boolean;
  readonly isRequiredPin: boolean;
  readonly isValidUrlOrIp: boolean;
  readonly isValidSipServerUrl: boolean;
  readonly isValidConference: boolean;
  readonly isDialedConferenceOnly: boolean;
  readonly isValidDialedConferenceOnly: boolean;
  /** Like the next one, it holds for the empty value too. */
  readonly isDialedConferenceWithUrlOrIp: boolean;
  readonly isDialedUrlOrIp: boolean;
  readonly isDialedUrlOrIpOnly: boolean;
  setDialedValue(text: string): void;
  resetDialedValue(): void;
}
