import type { GetRules } from '@pelora/validation-rules';
import type { IAnyType, Instance } from 'mobx-state-tree';

import { createFieldModel, withEmptyDefault, type FieldOptions } from './createFieldModel';
import { FieldsValidator } from './FieldsValidator';

export type ValidatedFieldOptions<ValueType extends IAnyType, Extra extends object> = FieldOptions<ValueType> & {
  /** What else the rules depend on, read from the field's surroundings. Write it above `getRules`, which receives it. */
  getStateDependence?: (field: Instance<ReturnType<typeof createFieldModel<ValueType>>>) => Extra;
  getRules: GetRules<ValueType['Type'], { value: ValueType['Type'] } & Extra>;
};

/**
 * A field that validates itself: at once, and whenever its value or its extra state changes. A valid value clears every
 * error, also one that the server reported.
 */
export function createValidatedFieldModel<ValueType extends IAnyType, Extra extends object = object>(
  valueType: ValueType,
  { getRules, getStateDependence, ...options }: ValidatedFieldOptions<ValueType, Extra>,
) {
  const model = createFieldModel(valueType, options).actions((self) => {
    const validator = new FieldsValidator<{ value: ValueType['Type'] } & Extra>({
      value: { getRules, actions: { onValid: () => self.resetError(), onError: (code) => self.setClientError(code) } },
    });
    return {
      afterCreate() {
        validator.subscribe({
          getStateDependence: () => ({ value: self.value, ...(getStateDependence?.(self) as Extra) }),
        });
      },
      beforeDestroy() {
        validator.unsubscribe();
      },
    };
  });
  return withEmptyDefault(model);
}
