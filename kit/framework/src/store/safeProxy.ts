import { untracked } from 'mobx';
import {
  getLivelinessChecking,
  isAlive,
  isStateTreeNode,
  setLivelinessChecking,
  type IAnyStateTreeNode,
} from 'mobx-state-tree';

/** Where the tree library keeps its own record of a model; its functions must find it in a dead model too. */
const TREE_NODE_KEY = '$treenode';

const safeProxies = new WeakSet<object>();

/**
 * A view of a model that outlives it: work that ends after the model's death warns and does nothing instead of failing.
 */
export function createSafeProxy<Model extends IAnyStateTreeNode>(model: Model): Model {
  const proxy = new Proxy<Model>(model, {
    get(target, key) {
      // Untracked, or the end of the model would wake every reaction that ever read it.
      if (key === TREE_NODE_KEY || untracked(() => isAlive(target))) return Reflect.get(target, key);
      // A symbol is asked for by whatever inspects objects, not by late work.
      if (typeof key === 'string') console.warn(`Method "${key}" skipped: model is destroyed`);
      return typeof readDead(target, key) === 'function' ? () => {} : undefined;
    },
  });
  safeProxies.add(proxy);
  return proxy;
}

/**
 * What a part of a store keeps of the instance that it is given. A store hands out safe proxies, but its factories may
 * pass on a model from inside, a form say, which is as mortal.
 */
export function keepSafely<Instance>(instance: Instance): Instance {
  return isStateTreeNode(instance) && !safeProxies.has(instance) ? createSafeProxy(instance) : instance;
}

/** Reads a dead model without the warning that the tree library adds of its own. */
function readDead(model: object, key: PropertyKey): unknown {
  const checking = getLivelinessChecking();
  setLivelinessChecking('ignore');
  try {
    return Reflect.get(model, key);
  } finally {
    setLivelinessChecking(checking);
  }
}
