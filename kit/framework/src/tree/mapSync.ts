import { destroy, getSnapshot, isStateTreeNode, type IMSTMap } from 'mobx-state-tree';

type Identified = { id: string | number | bigint };

type SyncedMap = {
  values(): Iterable<unknown>;
  get(key: string): unknown;
  set(key: string, value: unknown): unknown;
  delete(key: string): boolean;
};
/** What the list may say of an entry. */
type ListedItem<Entries> =
  Entries extends IMSTMap<infer ItemType> ? Identified & Omit<Partial<ItemType['CreationType']>, 'id'> : Identified;
type MapFields<Model> = { [Field in keyof Model]: Model[Field] extends SyncedMap ? Field : never }[keyof Model];

/**
 * The body of a model action that makes a map match a list, say a server's answer: entries that the list lacks are
 * destroyed, known ones keep the fields that their item doesn't name, and new items are added.
 */
export function resolveMapSync<Model extends object>(model: Model) {
  return <Field extends MapFields<Model>>(field: Field) =>
    (items: readonly ListedItem<Model[Field]>[]): void => {
      const map = model[field] as SyncedMap;
      const listed = new Set(items.map(({ id }) => String(id)));
      for (const entry of [...map.values()] as Identified[]) {
        const key = String(entry.id);
        if (listed.has(key)) continue;
        if (isStateTreeNode(entry)) destroy(entry);
        else map.delete(key);
      }
      for (const item of items) {
        const key = String(item.id);
        const entry = map.get(key);
        map.set(key, entry ? { ...propertiesOf(entry), ...item } : item);
      }
    };
}

function propertiesOf(entry: unknown): object {
  return (isStateTreeNode(entry) ? getSnapshot(entry) : entry) as object;
}

/** Puts each item under the text of one of its fields; of two items with the same key the later one stays. */
export function keyByField<Item extends object, Parsed = Item>(
  items: readonly Item[],
  {
    fieldName = 'id' as keyof Item,
    parser = (item: Item) => item as unknown as Parsed,
  }: { fieldName?: keyof Item; parser?: (item: Item) => Parsed } = {},
): Record<string, Parsed> {
  return Object.fromEntries(items.map((item) => [String(item[fieldName]), parser(item)]));
}
