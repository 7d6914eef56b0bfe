/*
 * Keeps one presence subscription matched to the numbers whose rows are on screen and passes its
 * reports to the model. When those numbers change, the old subscription ends and one for the whole
 * new list begins. Subclasses say where the numbers come from and where the reports go.
 */
import { StoreReaction } from '@pelora/framework';
import { reaction } from 'mobx';

import type { PresenceReport, PresenceSource } from '../contracts';

type StatusContext = { instance: unknown; dependencies: { serverApi: PresenceSource } };

/** Follows the presence of the rows in view, and of no others. */
export abstract class StatusSubscriptionReaction<Context extends StatusContext> extends StoreReaction<Context> {
  protected abstract getVisibleNumbers(): string[];
  protected abstract setStatuses(reports: PresenceReport[]): void;

  protected run(): () => void {
    let unsubscribe: (() => void) | undefined;
    // Nothing is subscribed at the start, only once the visible numbers change. Until then
    // unsubscribe is undefined, hence the optional calls.
    const stopWatching = reaction(
      () => this.getVisibleNumbers(),
      (numbers) => {
        unsubscribe?.();
        unsubscribe = this.dependencies.serverApi.onChangeStatuses(numbers, (reports) => this.setStatuses(reports));
      },
    );
    // Stopping the reaction doesn't end the subscription it made last, so that is ended too. The
    // reaction goes first, so that no new subscription can follow.
    return () => {
      stopWatching();
      unsubscribe?.();
    };
  }
}

type Picker = {
  readonly visibleNumbers: string[];
  setStatuses(reports: readonly PresenceReport[]): void;
};

/** For a model that keeps its rows in `data`. */
export class PickerStatusReaction extends StatusSubscriptionReaction<StatusContext & { instance: { data: Picker } }> {
  protected getVisibleNumbers() {
    return this.instance.data.visibleNumbers;
  }

  protected setStatuses(reports: PresenceReport[]) {
    this.instance.data.setStatuses(reports);
  }
}
