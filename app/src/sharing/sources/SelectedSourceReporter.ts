/*
 * Passes a changed source id on to a callback, undefined included when nothing is selected. It
 * holds one watch at a time, as subscribing ends the former one.
 */
import { watchReaction } from '@pelora/framework';

type Options = { getSourceId(): string | undefined; onChangeSource(sourceId: string | undefined): void };

/** Tells of each later change of the chosen source. */
export class SelectedSourceReporter {
  private stopWatching: (() => void) | undefined;

  subscribe({ getSourceId, onChangeSource }: Options): void {
    this.unsubscribe();
    this.stopWatching = watchReaction(getSourceId, (sourceId) => onChangeSource(sourceId));
  }

  unsubscribe(): void {
    this.stopWatching?.();
    this.stopWatching = undefined;
  }
}
