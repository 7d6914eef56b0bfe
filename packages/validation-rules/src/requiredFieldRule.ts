import { VALIDATION_ERROR_CODE } from './errorCodes';
import { isBlankString } from './valuePredicates';

/** A number or a flag always counts as given, 0 and false too. */
export function requiredFieldRule(value: unknown): string | undefined {
  return value == null || isBlankString(value) ? VALIDATION_ERROR_CODE.FIELD_IS_REQUIRED : undefined;
}
