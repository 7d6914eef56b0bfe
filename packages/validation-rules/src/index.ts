export { disabledRule, resolveDisabledRules } from './disabledRule';
export { emailRule } from './emailRule';
export { VALIDATION_ERROR_CODE } from './errorCodes';
export { createMaxLengthRule, createMinLengthRule, createMinValueRule } from './limitRules';
export { requiredFieldRule } from './requiredFieldRule';
export { httpUrlRule, urlRule } from './urlRules';
export type { GetRules, ValidationRule } from './validationRule';
export {
  isBlankString,
  isEmptyValue,
  isNonEmptyString,
  isObjectValue,
  isOptionalNonEmptyString,
} from './valuePredicates';
