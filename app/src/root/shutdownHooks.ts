import type { Lifecycle } from '@pelora/sdk';

type Hook = () => unknown;

/** Hooks run one after another, in the order in which they were added, before the storage is flushed. */
export function createShutdownHookRegistry(lifecycle: Pick<Lifecycle, 'onShutdown'>) {
  const removers = new Map<Hook, () => void>();
  const addShutdownHook = (hook: Hook) => lifecycle.onShutdown(hook);
  const unregisterUniqueShutdownHook = (hook: Hook) => {
    removers.get(hook)?.();
    removers.delete(hook);
  };
  const registerUniqueShutdownHook = (hook: Hook) => {
    unregisterUniqueShutdownHook(hook);
    removers.set(hook, addShutdownHook(hook));
  };
  return { addShutdownHook, registerUniqueShutdownHook, unregisterUniqueShutdownHook };
}

export type ShutdownHookRegistry = ReturnType<typeof createShutdownHookRegistry>;
