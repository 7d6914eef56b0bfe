/*
 * Builds the kinds of field that the form's sections are made of, and ties text fields to their
 * validation rules. `validate` runs a validator over a field's text and writes the outcome back to
 * the field as a client error or its reset.
 */
import { createOptionalFieldModel, FieldsValidator } from '@pelora/framework';
import { addDisposer, type IAnyStateTreeNode, types } from 'mobx-state-tree';

type TextField = { value: string; setClientError(code: string): void; resetError(): void };

export const flagField = (initialValue = false) => createOptionalFieldModel(types.boolean, { initialValue });

export const textField = (initialValue = '', prepareSetValue?: (text: string) => string) =>
  createOptionalFieldModel(types.string, {
    initialValue,
    prepareSetValue: (text) => prepareSetValue?.(text),
  });

/** It begins with the first choice. */
export const choiceField = <Choice extends string>(choices: readonly [Choice, ...Choice[]]) =>
  createOptionalFieldModel(types.enumeration<Choice>([...choices]), { initialValue: choices[0] });

/** Holds a field to its rules while `isInUse`, until its section ends. */
export function validate(
  section: IAnyStateTreeNode,
  field: TextField,
  rules: ((text: string) => string | undefined)[],
  isInUse = () => true,
): void {
  const validator = new FieldsValidator<{ text: string; isInUse: boolean }>({
    text: {
      // A field out of use gets an empty list of rules, so text left in it cannot fail.
      getRules: (state) => (state.isInUse ? rules : []),
      actions: { onValid: () => field.resetError(), onError: (code) => field.setClientError(code) },
    },
  });
  validator.subscribe({ getStateDependence: () => ({ text: field.value, isInUse: isInUse() }) });
  // Ties the subscription to the life of the section's node, so the validator does not outlive it.
  addDisposer(section, () => validator.unsubscribe());
}
