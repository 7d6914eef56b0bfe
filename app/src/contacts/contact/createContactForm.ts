/*
 * Holds the state and the checks behind a contact form. A state tree keeps three text fields and
 * the favorite flag; a validator watches the texts, runs the rules of each field and sets or
 * clears its error. Submitting relies on those errors and hands over a plain copy of the values if
 * there are none. Whoever creates a form must call its `destroy` in the end.
 */
import { createOptionalFieldModel, FieldsValidator } from '@pelora/framework';
import { cleanCopied } from '@pelora/utils';
import { createMaxLengthRule } from '@pelora/validation-rules';
import { destroy, types } from 'mobx-state-tree';

export type ContactFormValues = { name: string; number: string; email: string; isFavorite: boolean };
export type ContactForm = ReturnType<typeof createContactForm>;

type Texts = Omit<ContactFormValues, 'isFavorite'>;

const CONTACT_FIELD_MAX_LENGTH = 130;
const CONTACT_EMAIL_PATTERN = /^[\w.%+-]+@[A-Za-z\d.-]+\.[A-Za-z]{2,63}$/;

/**
 * Turns a test for wrong values into a rule, which returns the error's id, or undefined for a good
 * value.
 */
const refuse = (isWrong: (value: string) => boolean, error: string) => (value: string) =>
  isWrong(value) ? error : undefined;
const required = refuse((value) => value === '', 'fieldIsRequired');
const notLonger = (errorText: string) => createMaxLengthRule({ maxLength: CONTACT_FIELD_MAX_LENGTH, errorText });

/**
 * A name of spaces alone passes `required`, as it isn't empty, and is caught by the rule on a
 * leading space.
 */
const NAME_RULES = [
  required,
  notLonger('contactNameIsTooLong'),
  refuse((name) => name.startsWith(' '), 'contactNameShouldNotStartsWithSpace'),
  refuse((name) => name.endsWith(' '), 'contactNameShouldNotEndsWithSpace'),
];
const NUMBER_RULES = [required, notLonger('contactNumberIsTooLong')];
/**
 * The email is optional, so an empty one is fine, and spaces around it are ignored by the check.
 */
const EMAIL_RULES = [refuse((email) => email !== '' && !CONTACT_EMAIL_PATTERN.test(email.trim()), 'emailIsNotValid')];

const TextField = createOptionalFieldModel(types.string, { initialValue: '' });

const ContactFormModel = types
  .model('ContactForm', {
    isFavorite: false,
    fieldName: TextField,
    fieldNumber: createOptionalFieldModel(types.string, {
      initialValue: '',
      // Because spaces are dropped on setting, "20 03#1" becomes "2003#1", and a number of spaces
      // alone becomes empty and fails `required`.
      prepareSetValue: (number) => cleanCopied(number).replaceAll(' ', ''),
    }),
    fieldEmail: TextField,
  })
  .views((self) => ({
    get nameField() {
      return self.fieldName.getField();
    },
    get numberField() {
      return self.fieldNumber.getField();
    },
    get emailField() {
      return self.fieldEmail.getField();
    },
    hasValid: () => [self.fieldName, self.fieldNumber, self.fieldEmail].every(({ error }) => error === undefined),
  }))
  .actions((self) => ({
    toggleFavorite() {
      self.isFavorite = !self.isFavorite;
    },
    // Called on leaving the name field, so " Zoe" becomes "Zoe" and the rules on outer spaces
    // bother only while typing.
    formatName() {
      self.fieldName.setValue(self.fieldName.value.trim());
    },
  }));

export function createContactForm({ name, number, email, isFavorite }: Partial<ContactFormValues>) {
  const state = ContactFormModel.create({
    isFavorite,
    fieldName: { value: name },
    fieldNumber: { value: number },
    fieldEmail: { value: email },
  });
  const { fieldName, fieldNumber, fieldEmail } = state;
  const getTexts = (): Texts => ({ name: fieldName.value, number: fieldNumber.value, email: fieldEmail.value });
  const check = (field: typeof fieldName, rules: typeof EMAIL_RULES) => ({
    getRules: () => rules,
    actions: { onValid: field.resetError, onError: field.setClientError },
  });
  const validator = new FieldsValidator<Texts>({
    name: check(fieldName, NAME_RULES),
    number: check(fieldNumber, NUMBER_RULES),
    email: check(fieldEmail, EMAIL_RULES),
  });
  // Checked at once, because a new form would otherwise have no errors yet and count as valid
  // while its name is empty.
  validator.subscribe({ getStateDependence: getTexts, validateImmediately: true });

  return {
    state,
    submit(save: (values: ContactFormValues) => void) {
      // An invalid form is passed over silently; `save` isn't called.
      if (state.hasValid()) save({ ...getTexts(), isFavorite: state.isFavorite });
    },
    destroy() {
      // Before the tree is destroyed, so that the validator doesn't read or write dead fields.
      validator.unsubscribe();
      destroy(state);
    },
  };
}
