import { isObservableArray } from 'mobx';
import { types, type IAnyModelType, type IAnyType } from 'mobx-state-tree';

import type { FormField, PlainFormField } from './FormField';

/** What a field of this type can be given: a value, or the data that makes one. */
export type Given<ValueType extends IAnyType> = ValueType['CreationType'] | ValueType['Type'];

export type FieldOptions<ValueType extends IAnyType> = {
  initialValue: Given<ValueType>;
  /** Brings a value into the form in which it is stored, trimmed say. Where it gives nothing, the value stays as it is. */
  prepareSetValue?: (value: Given<ValueType>) => Given<ValueType> | undefined;
};

/** `value` is a code: of a validation rule, of the form's own, or of the server. */
export const FieldError = types.model('FieldError', {
  value: types.string,
  type: types.enumeration(['client', 'server']),
});

type Storing<ValueType extends IAnyType> = {
  initialValue: Given<ValueType>;
  prepare: (value: Given<ValueType>) => Given<ValueType>;
};

/** A value that can be set and disabled, the common part of all fields. */
function createStoredValueModel<ValueType extends IAnyType>(
  valueType: ValueType,
  { initialValue, prepare }: Storing<ValueType>,
) {
  return types
    .model({ value: types.optional(valueType, initialValue), disabled: false })
    .actions((self) => ({
      setValue(given: Given<ValueType>) {
        const value = prepare(given);
        // A list keeps its identity and gets new contents, so that views which read it shallowly see the change too. The
        // old value is read only for a list: a reference whose target is missing fails when it is read.
        if (Array.isArray(value) && isObservableArray(self.value)) self.value.replace(value);
        else self.value = value;
      },
      enable() {
        self.disabled = false;
      },
      disable() {
        self.disabled = true;
      },
    }))
    .actions((self) => ({
      resetValue() {
        self.setValue(initialValue);
      },
    }));
}

function withPreparation<ValueType extends IAnyType>({
  initialValue,
  prepareSetValue,
}: FieldOptions<ValueType>): Storing<ValueType> {
  return {
    initialValue,
    prepare(value) {
      const prepared = prepareSetValue?.(value);
      return prepared === undefined ? value : prepared;
    },
  };
}

/** Adds the error of a field and the accessor that presenters work with. */
export function createErrorFieldModel<ValueType extends IAnyType>(
  valueType: ValueType,
  storing: Storing<ValueType>,
  readValue: (read: () => ValueType['Type']) => ValueType['Type'] = (read) => read(),
) {
  return types
    .compose(createStoredValueModel(valueType, storing), types.model({ error: types.maybe(FieldError) }))
    .views((self) => ({
      get isClientError() {
        return self.error?.type === 'client';
      },
      get isServerError() {
        return self.error?.type === 'server';
      },
    }))
    .views((self) => {
      let field: FormField<ValueType['Type'], Given<ValueType>> | undefined;
      return {
        getField() {
          field ??= {
            getValue: () => readValue(() => self.value),
            setValue: (value) => self.setValue(value),
            getError: () => self.error?.value,
            hasValid: () => self.error === undefined,
            hasServerError: () => self.isServerError,
            hasClientError: () => self.isClientError,
            hasDisabled: () => self.disabled,
            resetValue: () => self.resetValue(),
          };
          return field;
        },
      };
    })
    .actions((self) => ({
      setServerError(code: string) {
        self.error = FieldError.create({ value: code, type: 'server' });
      },
      setClientError(code: string) {
        self.error = FieldError.create({ value: code, type: 'client' });
      },
      resetError() {
        self.error = undefined;
      },
    }));
}

/** A form field: one value with its error and its disabled flag. */
export function createFieldModel<ValueType extends IAnyType>(valueType: ValueType, options: FieldOptions<ValueType>) {
  return createErrorFieldModel(valueType, withPreparation(options));
}

/** The same, for a parent whose snapshot may leave the field out. */
export function createOptionalFieldModel<ValueType extends IAnyType>(
  valueType: ValueType,
  options: FieldOptions<ValueType>,
) {
  return withEmptyDefault(createFieldModel(valueType, options));
}

/** A field that can't have an error. */
export function createPlainFieldModel<ValueType extends IAnyType>(
  valueType: ValueType,
  options: FieldOptions<ValueType>,
) {
  return createStoredValueModel(valueType, withPreparation(options)).views((self) => {
    let field: PlainFormField<ValueType['Type'], Given<ValueType>> | undefined;
    return {
      getField() {
        field ??= {
          getValue: () => self.value,
          setValue: (value) => self.setValue(value),
          hasDisabled: () => self.disabled,
          resetValue: () => self.resetValue(),
        };
        return field;
      },
    };
  });
}

export function createOptionalPlainFieldModel<ValueType extends IAnyType>(
  valueType: ValueType,
  options: FieldOptions<ValueType>,
) {
  return withEmptyDefault(createPlainFieldModel(valueType, options));
}

/** For models whose properties all have defaults, which the compiler can't tell while the value type is open. */
export function withEmptyDefault<ModelType extends IAnyModelType>(modelType: ModelType) {
  return types.optional(modelType, {});
}
