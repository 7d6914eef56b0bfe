import { types, type Instance } from 'mobx-state-tree';

import { createOptionalFieldModel, FieldsValidator, type FieldValidations, type FormField } from '@pelora/framework';
import { cleanServerAddress } from '@pelora/utils';
import { requiredFieldRule, urlRule, type GetRules } from '@pelora/validation-rules';

export const createTextField = (prepareSetValue?: (value: string) => string) =>
  createOptionalFieldModel(types.string, { initialValue: '', prepareSetValue });

export const createSwitchField = () => createOptionalFieldModel(types.boolean, { initialValue: false });

export const createServerUrlField = () => createTextField(cleanServerAddress);

export const getServerUrlRules = () => [requiredFieldRule, urlRule];
export const requiredWhen = (isRequired: boolean) => (isRequired ? [requiredFieldRule] : []);

type TextField = Instance<ReturnType<typeof createTextField>>;

/** What the server said of the last attempt doesn't keep the user from the next. */
export const isValidToSend = (field: TextField) => !field.isClientError;

export function resetServerErrors(...fields: TextField[]): void {
  for (const field of fields) if (field.isServerError) field.resetError();
}

/**
 * The life-cycle actions of a fields model whose rules all run again at each change of any value: typing anywhere takes a
 * server's error away.
 */
export function validateOnEveryChange<Values extends object, Name extends keyof Values>(
  fields: Record<NoInfer<Name>, TextField>,
  getValues: () => Values,
  rules: Record<Name, GetRules<string, Values>>,
) {
  const validations = (Object.keys(rules) as Name[]).map((name) => {
    const onValid = () => fields[name].resetError();
    const onError = (code: string) => fields[name].setClientError(code);
    return [name, { getRules: rules[name], actions: { onValid, onError } }];
  });
  const validator = new FieldsValidator(Object.fromEntries(validations) as FieldValidations<Values>);
  return {
    afterCreate: () => validator.subscribe({ getStateDependence: getValues, validateImmediately: true }),
    beforeDestroy: () => validator.unsubscribe(),
  };
}

/** Makes the getters of a form's fields, which are all disabled while the condition holds. */
export const disabledWhile =
  (hasDisabled: () => boolean) =>
  <Value, Given>(field: { getField(): FormField<Value, Given> }) =>
  (): FormField<Value, Given> => ({ ...field.getField(), hasDisabled });
