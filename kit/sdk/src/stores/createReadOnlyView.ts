import { getMembers, type IAnyStateTreeNode } from 'mobx-state-tree';

/** What screens may see of a model: its fields and views, but none of its actions. */
export function createReadOnlyView<Data extends object>(model: IAnyStateTreeNode & Data): Readonly<Data> {
  const { properties, volatile, views } = getMembers(model);
  const names = [...Object.keys(properties), ...volatile, ...views];
  const getters = names.map((name) => [name, { enumerable: true, get: () => Reflect.get(model, name) as unknown }]);
  return Object.freeze(Object.defineProperties({}, Object.fromEntries(getters))) as Readonly<Data>;
}
