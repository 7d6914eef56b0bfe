import {
  addMiddleware,
  getRelativePath,
  onPatch as onEveryPatch,
  type IAnyStateTreeNode,
  type IJsonPatch,
  type IMiddlewareEventType,
} from 'mobx-state-tree';

type Listener = (value: never) => void;

export type ActionFilter = {
  actionName: string;
  /** Path of the called node below the model, such as "/list"; without it calls on any node count. */
  targetPath?: string;
  /** Only calls on the model itself count. */
  isRootPath?: boolean;
  /** Hears of the call once it has finished, and of a failed one not at all. */
  isAttachAfter?: boolean;
};

/**
 * Hears the first argument of one action, called on the model or a node below it. Calls that other actions make are
 * left out. The tree library's own listener would hand out a stand-in for an argument that can't be serialised, and
 * warns about every model that isn't a root.
 */
function onAction(
  instance: IAnyStateTreeNode,
  listener: Listener,
  { actionName, targetPath, isRootPath = false, isAttachAfter = false }: ActionFilter,
): () => void {
  const expectedPath = isRootPath ? '' : targetPath;
  return addMiddleware(instance, (call, next) => {
    const isMeant =
      call.type === 'action' &&
      call.id === call.rootId &&
      call.name === actionName &&
      (expectedPath === undefined || getRelativePath(instance, call.context) === expectedPath);
    if (isMeant && !isAttachAfter) listener(call.args[0] as never);
    next(call);
    if (isMeant && isAttachAfter) listener(call.args[0] as never);
  });
}

/** Hears the first argument of each call of one action before it runs, also when another action made the call. */
function onMiddleware(
  instance: IAnyStateTreeNode,
  listener: Listener,
  { actionName, type }: { actionName: string; type: IMiddlewareEventType },
): () => void {
  return addMiddleware(instance, (call, next) => {
    if (call.name === actionName && call.type === type) listener(call.args[0] as never);
    next(call);
  });
}

/** Hears the value of each patch whose path matches as a whole; a pattern with groups matches none. */
function onPatch(
  instance: IAnyStateTreeNode,
  listener: Listener,
  { operationName, pathRegExp }: { operationName: IJsonPatch['op']; pathRegExp: RegExp },
): () => void {
  return onEveryPatch(instance, ({ op, path, value }) => {
    if (op === operationName && path.match(pathRegExp)?.length === 1) listener(value as never);
  });
}

/** Listeners for one kind of event in a tree model. Each returns its own end. */
export const treeEventFilters = { onAction, onMiddleware, onPatch };
