/*
 * Names the errors of the conference form and turns them into text. A rule gives a code,
 * `conferenceFormErrorMessages` maps the code to a type with optional values, and
 * `formatConferenceFormError` looks up the message by that type and formats it.
 */
import { type FormatMessage, type MessageDescriptor, uiMessagesDescriptors as texts } from '@pelora/translations';

export const ConferenceFormErrors = {
  FIELD_IS_REQUIRED: 'FIELD_IS_REQUIRED',
  PIN_SHOULD_NOT_START_WITH_ZERO: 'PIN_SHOULD_NOT_START_WITH_ZERO',
  PIN_IS_TOO_LONG: 'PIN_IS_TOO_LONG',
  /** Another conference has it. Only the server knows. */
  PIN_IS_NOT_CORRECT: 'PIN_IS_NOT_CORRECT',
  EMAIL_IS_NOT_VALID: 'EMAIL_IS_NOT_VALID',
  INVITED_EMAILS_INVALID: 'INVITED_EMAILS_INVALID',
  DATE_IS_IN_PAST: 'DATE_IS_IN_PAST',
  LESS_THAN_MIN_VALUE_15: 'LESS_THAN_MIN_VALUE_15',
} as const;

export type ConferenceFormError = { type: string; values?: Record<string, string> };

/**
 * Each code first becomes its own type, then the spread is overridden for the one code that
 * carries a number. LESS_THAN_MIN_VALUE_15 thus becomes the type LESS_THAN_MIN_VALUE with the
 * value '15'.
 */
export const conferenceFormErrorMessages: Readonly<Record<string, ConferenceFormError>> = {
  ...Object.fromEntries(Object.values(ConferenceFormErrors).map((code) => [code, { type: code }])),
  LESS_THAN_MIN_VALUE_15: { type: 'LESS_THAN_MIN_VALUE', values: { value: '15' } },
};

/**
 * Keyed by type and not by code, which is why the minimum has no number here.
 */
const TEXT_BY_TYPE: Record<string, MessageDescriptor> = {
  FIELD_IS_REQUIRED: texts.fieldIsRequired,
  PIN_SHOULD_NOT_START_WITH_ZERO: texts.pinShouldNotStartWithZero,
  PIN_IS_TOO_LONG: texts.pinIsTooLong,
  EMAIL_IS_NOT_VALID: texts.emailIsNotValid,
  INVITED_EMAILS_INVALID: texts.invitedEmailsInvalid,
  DATE_IS_IN_PAST: texts.dateIsInPast,
  LESS_THAN_MIN_VALUE: texts.lessThanMinValue,
};

export const formatConferenceFormError = ({ type, values }: ConferenceFormError, formatMessage: FormatMessage) =>
  formatMessage(TEXT_BY_TYPE[type] ?? texts.failedToGetData, values);
