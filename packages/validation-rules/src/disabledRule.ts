import { VALIDATION_ERROR_CODE } from './errorCodes';
import type { GetRules } from './validationRule';

/** Marks a field that doesn't apply now. */
export function disabledRule(): string {
  return VALIDATION_ERROR_CODE.DISABLED;
}

/** The rules of a field that applies only while `isAvailable` holds. */
export function resolveDisabledRules<State>(isAvailable: (state: State) => boolean): GetRules<unknown, State> {
  return (state) => (isAvailable(state) ? [] : [disabledRule]);
}
