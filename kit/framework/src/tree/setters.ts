import type { IMSTArray, SnapshotOrInstance } from 'mobx-state-tree';

type ListFields<Model> = {
  [Field in keyof Model]: Model[Field] extends { replace(items: never[]): unknown } ? Field : never;
}[keyof Model];
type Items<List> =
  List extends IMSTArray<infer ItemType>
    ? readonly (ItemType['CreationType'] | ItemType['Type'])[]
    : List extends { replace(items: infer Given): unknown }
      ? Given
      : never;

/**
 * The body of a model action that assigns one field:
 *
 *     .actions((self) => ({ setName: resolveSetter(self)('name') }))
 */
export function resolveSetter<Model extends object>(model: Model) {
  return <Field extends keyof Model>(field: Field) =>
    (value: SnapshotOrInstance<Model[Field]>): void => {
      if (Array.isArray(value)) {
        console.warn(
          `[mst-tools] resolveSetter: "${String(field)}" is a list; views that read it shallowly may miss the change. Use resolveReplacer for list fields.`,
        );
      }
      model[field] = value as Model[Field];
    };
}

/** The body of a model action that replaces the contents of a list field; the list itself stays the same object. */
export function resolveReplacer<Model extends object>(model: Model) {
  return <Field extends ListFields<Model>>(field: Field) =>
    (items: Items<Model[Field]>): void => {
      (model[field] as { replace(items: unknown): void }).replace(items);
    };
}
