import type { ApplicationPage } from '@pelora/sdk';
import { when } from 'mobx';

type Effect = ApplicationPage['bindings']['effect'];

/**
 * The kernel starts effects again as the last step of a pause, while it still refuses commands and bindings. The root's
 * effects use both from their first line, so they begin a moment later.
 */
export function deferEffects({ bindings, state }: Pick<ApplicationPage, 'bindings' | 'state'>): Effect {
  return (body) =>
    bindings.effect((fail) => {
      if (!state.isSuspended) return body(fail);
      let isWanted = true;
      let end: (() => unknown) | undefined;
      const begin = () => {
        try {
          if (isWanted) end = body(fail);
        } catch (error) {
          fail(error);
        }
      };
      const stopWaiting = when(
        () => !state.isSuspended,
        () => queueMicrotask(begin),
      );
      return () => {
        isWanted = false;
        stopWaiting();
        return end?.();
      };
    });
}
