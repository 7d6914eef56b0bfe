/*
 * Hands out a connect function that ties a freshly made observer to one set of sources through
 * `bindings.effect`, and returns the way to disconnect.
 */
import type { ApplicationSdk } from '../createApplicationSdk';
import type { FacadeLife } from './FacadeLife';
import type { Observer } from './kernelModules';

/** The way into a module that follows one set of sources at a time, while the application runs. */
export function createSingleConnection<Sources>(
  { bindings }: ApplicationSdk,
  life: FacadeLife,
  moduleName: string,
  createObserver: () => Observer<Sources> | undefined,
): (sources: Sources) => () => Promise<void> {
  let current: symbol | undefined;
  return (sources) => {
    life.assertRunning();
    const observe = current ? undefined : createObserver();
    if (!observe) throw new Error(`Application ${moduleName} is unavailable or already connected`);
    const own = Symbol(moduleName);
    // Taken before the effect starts, so that a second connection made from within `observe` is
    // refused.
    current = own;
    const free = () => {
      // A late second call of an old disconnect finds another symbol here and leaves the newer
      // connection alone.
      if (current === own) current = undefined;
    };
    try {
      const stop = bindings.effect((fail) => observe(sources, fail));
      return async () => {
        await stop();
        free();
      };
    } catch (error) {
      free();
      throw error;
    }
  };
}
