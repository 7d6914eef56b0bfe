import { createFieldModel } from '@pelora/framework';
import type { StepTick } from '@pelora/utils';
import { types } from 'mobx-state-tree';

import { MinDateTicker } from './MinDateTicker';

type Options = { getNextDateTick: () => StepTick; getInitialValue?: () => number };

/** A field of milliseconds that stays in the future. It begins its work when it is first read. */
export function createSelfAdjustingDateField({ getNextDateTick, getInitialValue }: Options) {
  const model = createFieldModel(types.number, { initialValue: 0 })
    /** The value as it was last given, wherever the passing time has moved it since. */
    .volatile(() => ({ chosenValue: 0 }))
    .actions((self) => ({
      setValue(value: number) {
        self.value = value;
        self.chosenValue = value;
      },
      moveOn(value: number) {
        self.value = value;
      },
    }))
    .actions((self) => {
      const field = { getValue: () => self.value, setValue: self.moveOn };
      const ticker = new MinDateTicker({ field, getNextDateTick });
      return {
        afterCreate() {
          self.setValue(getInitialValue?.() ?? getNextDateTick().freshDate);
          ticker.start();
        },
        beforeDestroy: () => ticker.stop(),
      };
    });
  return types.optional(model, {});
}
