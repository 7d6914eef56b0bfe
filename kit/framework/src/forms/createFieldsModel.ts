import { getSnapshot, types, type IAnyType, type SnapshotOut } from 'mobx-state-tree';

import type { FormField } from './FormField';

/** What this needs of the fields. Plain ones can't be invalid. */
type Field = { getField(): Partial<FormField<unknown, never>>; setValue(value: unknown): void };

/**
 * The usual fields model of a form: its values, its validity and its filling follow from its fields. The values are plain
 * data; of a reference it is the identifier. A form whose state has another shape declares these members by itself.
 */
export function createFieldsModel<Fields extends Record<string, IAnyType>>(fields: Fields) {
  type State = { [Name in keyof Fields]: SnapshotOut<Fields[Name]>['value'] };
  const names = Object.keys(fields);
  return types
    .model(fields)
    .views((self) => {
      const fieldsOfForm = self as Record<string, unknown>;
      return {
        get currentState(): State {
          const values = names.map((name) => [
            name,
            getSnapshot<{ value: unknown }>(fieldsOfForm[name] as never).value,
          ]);
          return Object.fromEntries(values) as State;
        },
        hasValid(): boolean {
          return names.every((name) => (fieldsOfForm[name] as Field).getField().hasValid?.() ?? true);
        },
      };
    })
    .actions((self) => ({
      /** A field that the state leaves out keeps its value. */
      setCurrentState(state: State) {
        for (const name of names)
          if (name in state) ((self as Record<string, unknown>)[name] as Field).setValue(state[name]);
      },
    }));
}
