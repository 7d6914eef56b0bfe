import { getSnapshot, isStateTreeNode, types, type IAnyType, type Instance } from 'mobx-state-tree';

/** First in, first out. */
export function createQueueModel<ItemType extends IAnyType>(itemType: ItemType) {
  type Item = Instance<ItemType>;
  return types
    .model({ items: types.array(itemType) })
    .views((self) => ({
      get size() {
        return self.items.length;
      },
      get isEmpty() {
        return self.items.length === 0;
      },
      get peek(): Item | undefined {
        return self.items[0];
      },
    }))
    .actions((self) => ({
      push(item: ItemType['CreationType'] | Item) {
        self.items.push(item);
      },
      /** Takes the first item out and returns a copy of it, which belongs to no tree. */
      pop(): Item | undefined {
        const first = self.peek;
        if (first === undefined) return undefined;
        const snapshot: unknown = isStateTreeNode(first) ? getSnapshot(first) : first;
        self.items.shift();
        return itemType.create(snapshot);
      },
      clear() {
        self.items.clear();
      },
    }));
}
