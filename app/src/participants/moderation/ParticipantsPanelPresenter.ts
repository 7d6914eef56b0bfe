/*
 * Joins the store's getters, its actions and a few functions of the core into one flat object for
 * the views. Each action becomes a plain callback that starts it and returns nothing. The
 * callbacks for recent speakers take the rows on screen and, where some people are exempt, check
 * them against the store at the moment of the call.
 */
import { PropsViewBuilder } from '@pelora/framework';

import type { ParticipantsModerationModule } from './createParticipantsModerationModule';
import { numbersOf } from './ModerationParticipantsList';
import type { ModerationTabCoreApi } from './ports';

type Numbered = readonly { number: string }[];
type Actions = ParticipantsModerationModule['executableActions'];
type Callbacks = { [Name in keyof Actions]: (target: Parameters<Actions[Name]['execute']>[0]) => void };

/** The numbers of `allAvailable`, in its order, that are among `selected` too. */
function selectSelectedNumbersAvailable({ selected, allAvailable }: Record<'selected' | 'allAvailable', Numbered>) {
  // Selected numbers that are no longer available fall out: with a, b, c selected and c, a, d
  // available, the result is c, a.
  const numbers = new Set(numbersOf(selected));
  return numbersOf(allAvailable).filter((number) => numbers.has(number));
}

export class ParticipantsPanelPresenter extends PropsViewBuilder<ParticipantsModerationModule> {
  readonly #coreApi: ModerationTabCoreApi;

  constructor({ store, coreApi }: { store: ParticipantsModerationModule; coreApi: ModerationTabCoreApi }) {
    super({ store });
    this.#coreApi = coreApi;
  }

  createPropsView() {
    const { state, executableActions } = this.store;
    // `never` as the parameter lets actions with different targets share one type; the cast below
    // restores the exact types by name.
    const entries = Object.entries<{ execute(target: never): void }>(executableActions);
    const actions = Object.fromEntries(
      entries.map(([name, action]) => [name, (target: never) => action.execute(target)]),
    ) as Callbacks;
    const among = (selected: Numbered, allAvailable: Numbered) =>
      selectSelectedNumbersAvailable({ selected, allAvailable });
    // Later entries win over earlier ones of the same name. The state consists of functions, so
    // spreading it freezes no values.
    return {
      ...state,
      ...actions,
      hasAvailableChangeWatermark: this.#coreApi.hasAvailableChangeWatermark,
      openChangeWatermark: this.#coreApi.openChangeWatermark,

      // Who has just spoken changes by the second, so these reach only the rows that the moderator sees.
      enableMicrophoneRecentlySpoke: (shown: Numbered) => actions.enableMicrophoneAll(numbersOf(shown)),
      // A shown person who has meanwhile become lead or lecturer, or left the group, is skipped.
      disableMicrophoneRecentlySpoke: (shown: Numbered) =>
        actions.disableMicrophoneAll(among(shown, state.getRecentlySpokeTargetsForDisableMicrophone())),
      moveToSpectatorsRecentlySpoke: (shown: Numbered) =>
        actions.moveToSpectatorsAll(among(shown, state.getRecentlySpokeTargetsForMoveToSpectators())),
    };
  }
}

/** All that the views of the panel may read and do. */
export type Moderation = ReturnType<ParticipantsPanelPresenter['createPropsView']>;
