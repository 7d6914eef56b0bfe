import type { PlainFormField } from '@pelora/framework';
import type { StepTick } from '@pelora/utils';
import { reaction } from 'mobx';

import { watchSeconds } from '../../shared';

type Options = {
  field: Pick<PlainFormField<number>, 'getValue' | 'setValue'>;
  getNextDateTick: () => StepTick;
};

/** Keeps a date in the future: when time catches up with it, it moves on to the next proposal. */
export class MinDateTicker {
  #stops: (() => void)[] = [];

  constructor(private readonly options: Options) {}

  start(): void {
    this.stop();
    const tick = () => this.#tick();
    this.#stops.push(watchSeconds(tick));
    this.#stops.push(reaction(() => this.options.field.getValue(), tick, { fireImmediately: true }));
  }

  stop(): void {
    for (const stop of this.#stops.splice(0)) stop();
  }

  #tick(): void {
    const { field, getNextDateTick } = this.options;
    const { minDate, freshDate } = getNextDateTick();
    if (field.getValue() < minDate) field.setValue(freshDate);
  }
}
