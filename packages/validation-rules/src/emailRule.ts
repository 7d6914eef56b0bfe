import { VALIDATION_ERROR_CODE } from './errorCodes';
import { isEmptyValue } from './valuePredicates';

const MAX_LENGTH = 254;
const MAX_LOCAL_PART_LENGTH = 64;
// Latin and Cyrillic letters.
const EMAIL = /^[\w%+.\-\u0400-\u04FF]+@[\w.\-\u0400-\u04FF]+\.[a-zA-Z\u0400-\u04FF]{2,}$/;

function isEmail(value: unknown): boolean {
  return (
    typeof value === 'string' &&
    value.length <= MAX_LENGTH &&
    value.indexOf('@') <= MAX_LOCAL_PART_LENGTH &&
    EMAIL.test(value)
  );
}

/** Lets an empty value pass: put `requiredFieldRule` before it where an address must be given. */
export function emailRule(value: unknown): string | undefined {
  return isEmptyValue(value) || isEmail(value) ? undefined : VALIDATION_ERROR_CODE.EMAIL_IS_NOT_VALID;
}
