/*
 * Keeps a list of chosen channels for display, and turns channel data into the shapes for showing
 * and saving. Changes by the user and, after follow is called, changes from the given source both
 * go through replace, which drops equal lists and reports the rest to onChange.
 */
import { watchReaction } from '@pelora/framework';
import { compareStructural, observable, runInAction } from 'mobx';

import type { ChannelChoice as ProfileChoice, ChosenChannel, InterpretationChannel } from '../../user-profile';

export type ChannelChoice = { id: string; tag: string | undefined; isQuieter: boolean };

export const toChannelChoices = (entries: readonly ProfileChoice[]): ChannelChoice[] =>
  entries.map(({ id, channel, isQuieter }) => ({ id, tag: channel?.tag, isQuieter }));

export const toChoice = ({ id, tag }: InterpretationChannel): ChannelChoice => ({ id, tag, isQuieter: false });

/** Who listens to a language keeps the floor, quieter, and is heard in both. */
export function toListenerChannelsForSave(choices: readonly ChosenChannel[], floorId: string | undefined) {
  // Copies only the ids, so an isQuieter set on a choice is not saved for a listener.
  const chosen = choices.map(({ id }): ChosenChannel => ({ id }));
  if (floorId === undefined || chosen.some(({ id }) => id === floorId)) return { input: chosen, output: chosen };
  // With floor "0" and "en" chosen, the input is "0", quieter, and "en"; the output holds both
  // without the mark. If the floor is unknown or chosen itself, the choices go out alone.
  return { input: [{ id: floorId, isQuieter: true }, ...chosen], output: [{ id: floorId }, ...chosen] };
}

/** What a list of channels shows as chosen. It reports each change but its first value. */
export class ChannelsSelectionState {
  readonly #choices;

  constructor(
    private readonly getGiven: () => ChannelChoice[],
    private readonly onChange: (choices: ChannelChoice[]) => void,
  ) {
    // Only the reference is observed, so the array must be replaced and never changed in place.
    this.#choices = observable.box(getGiven(), { deep: false });
  }

  /** Takes over what is chosen elsewhere, by the server say, until the returned function is called. */
  follow(): () => void {
    // Firing at once catches up with what changed between construction and this call.
    return watchReaction(this.getGiven, (given) => this.replace(given), {
      compare: 'structural',
      fireImmediately: true,
    });
  }

  get choices(): ChannelChoice[] {
    return this.#choices.get();
  }

  find(id: string): ChannelChoice | undefined {
    return this.choices.find((choice) => choice.id === id);
  }

  replace(choices: ChannelChoice[]): void {
    // Stops an echo: a reported change that comes back from the source with equal content isn't
    // reported again.
    if (compareStructural(choices, this.choices)) return;
    // The report runs in the same action, so observers see the new list together with whatever
    // onChange alters.
    runInAction(() => {
      this.#choices.set(choices);
      this.onChange(choices);
    });
  }

  toggle(channel: InterpretationChannel): void {
    // Removing keeps the order of the others, and a new channel goes to the end.
    const others = this.choices.filter(({ id }) => id !== channel.id);
    this.replace(this.find(channel.id) ? others : [...others, toChoice(channel)]);
  }

  selectOnly(channel: InterpretationChannel): void {
    // If the channel is already chosen nothing changes, so its isQuieter is kept.
    if (!this.find(channel.id)) this.replace([toChoice(channel)]);
  }

  setQuieter(id: string, isQuieter: boolean): void {
    // An unknown id gives an equal list, which replace ignores.
    this.replace(this.choices.map((choice) => (choice.id === id ? { ...choice, isQuieter } : choice)));
  }
}
