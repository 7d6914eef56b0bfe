import type { PlainFormField } from '@pelora/framework';
import { TimeoutRequester } from '@pelora/timeout-requester';
import type { StepTick } from '@pelora/utils';
import { reaction } from 'mobx';

type Options = {
  field: Pick<PlainFormField<number>, 'getValue' | 'setValue'>;
  getNextDateTick: () => StepTick;
};

/** Keeps a date in the future: when time catches up with it, it moves on to the next proposal. */
export class MinDateTicker {
  readonly #nextCheck = new TimeoutRequester();
  #stopWatching?: () => void;

  constructor(private readonly options: Options) {}

  start(): void {
    this.stop();
    this.#stopWatching = reaction(
      () => this.options.field.getValue(),
      () => this.#tick(),
      { fireImmediately: true },
    );
  }

  stop(): void {
    this.#nextCheck.cancelRequest();
    this.#stopWatching?.();
    this.#stopWatching = undefined;
  }

  #tick(): void {
    const { field, getNextDateTick } = this.options;
    const { minDate, freshDate, nextCheckTimeout } = getNextDateTick();
    const timeLeft = field.getValue() - minDate;
    if (timeLeft < 0) field.setValue(freshDate);
    // A value that is just still allowed is too late a millisecond on, and no sooner.
    else this.#nextCheck.request(() => this.#tick(), Math.max(1, Math.min(nextCheckTimeout, timeLeft)));
  }
}
