/*
 * Checks the PIN and the description of a conference on the client and writes the outcome back
 * into the two fields. A rule turns a value into an error id or undefined; the validator then
 * hands that id to the field or has it reset its error.
 */
import { FieldsValidator } from '@pelora/framework';
import { createMaxLengthRule, requiredFieldRule } from '@pelora/validation-rules';

import { CONFERENCE_PIN_MAX_LENGTH } from '../../conference-form';

/** Each is the id of its text. */
const ConferenceSettingsErrors = {
  required: 'fieldIsRequired',
  leadingZero: 'pinShouldNotStartWithZero',
  longPin: 'pinIsTooLong',
  longDescription: 'descriptionIsTooLong',
} as const;

/**
 * An empty PIN passes the first rule, as it has no leading zero, while "0123" gives leadingZero.
 */
const PIN_RULES = [
  (pin: string) => (pin.startsWith('0') ? ConferenceSettingsErrors.leadingZero : undefined),
  createMaxLengthRule({ maxLength: CONFERENCE_PIN_MAX_LENGTH, errorText: ConferenceSettingsErrors.longPin }),
];
/**
 * The result of the library's required check serves only as a yes or no here. The id from this
 * module replaces it, so the form can look up its text.
 */
const DESCRIPTION_RULES = [
  (description: string) => requiredFieldRule(description) && ConferenceSettingsErrors.required,
  createMaxLengthRule({ maxLength: 130, errorText: ConferenceSettingsErrors.longDescription }),
];

type Field = { readonly value: string; resetError(): void; setClientError(code: string): void };

const toActions = (field: Field) => ({
  onValid: () => field.resetError(),
  onError: (code: string) => field.setClientError(code),
});

/** Checks both fields now and whenever either changes, which also ends an error of the server. Returns the end of it. */
export function startValidation(pin: Field, description: Field): () => void {
  const validator = new FieldsValidator<{ pin: string; description: string }>({
    pin: { getRules: () => PIN_RULES, actions: toActions(pin) },
    description: { getRules: () => DESCRIPTION_RULES, actions: toActions(description) },
  });
  validator.subscribe({
    validateImmediately: true,
    getStateDependence: () => ({ pin: pin.value, description: description.value }),
  });
  return () => validator.unsubscribe();
}
