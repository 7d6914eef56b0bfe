/*
 * Keeps two flags for the floating buttons in a small model and shows them through a store's
 * public API. The `active` flag is changed by an action offered to callers, while `disabled`
 * follows the call and share state passed to observeAvailability. Observing works only between the
 * start and the stop of the store's reaction, with one observation at a time.
 */
import { actionsOfModel, Store } from '@pelora/framework';
import { reaction } from 'mobx';
import { types, type Instance } from 'mobx-state-tree';

import type { CallFloatActionsModule } from '../../application/facade/variantModules';
import { createReadOnlyView } from '../../stores/createReadOnlyView';

const CallFloatActionsModel = types.model('CallFloatActions', { disabled: true, active: true }).actions((self) => ({
  setDisabled: (value: boolean) => void (self.disabled = value),
  setActive: (value: boolean) => void (self.active = value),
}));

/** Whether a call's floating buttons are of use now, and whether the user wants them. */
export function createCallFloatActions(): CallFloatActionsModule {
  const model = CallFloatActionsModel.create();
  let isRunning = false;
  let current: (() => void) | undefined;
  const store = new Store(() => model, {
    executableActionFactories: actionsOfModel<Instance<typeof CallFloatActionsModel>>()(['setActive']),
    reactions: [
      () => ({
        start: () => void (isRunning = true),
        stop() {
          isRunning = false;
          current?.();
        },
      }),
    ],
    instanceToPublicAPI: (instance) => createReadOnlyView<CallFloatActionsModule['state']>(instance),
  });

  return {
    ...store.getPublicAPI(),
    observeAvailability({ hasCallActive, hasPurgatoryActive, hasRequestedShare }, onError) {
      if (!isRunning || current) throw new Error('CallFloatActions is unavailable or already connected');
      let end: (() => void) | undefined;
      const stop = () => {
        end?.();
        if (current === stop) current = undefined;
      };
      current = stop;
      // With a call active and no share requested this gives false, so the buttons are enabled. A
      // requested share turns it to true although the call goes on.
      end = reaction(
        () => (!hasCallActive() && !hasPurgatoryActive()) || hasRequestedShare(),
        (isDisabled) => model.setDisabled(isDisabled),
        {
          name: 'CallFloatActions availability',
          onError: (error: unknown) => {
            stop();
            onError(error);
          },
        },
      );
      // The first evaluation may fail inside reaction(), which calls stop before `end` has a
      // value. The reaction is then ended here.
      if (current !== stop) end();
      return stop;
    },
  };
}
