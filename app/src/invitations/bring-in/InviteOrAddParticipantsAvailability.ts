/*
 * Answers from the participants store and the user's own number whether a moderator who is alone
 * can be offered to bring others in. The methods are arrow properties, so they can be passed on
 * without losing `this`. They keep no result: a call reads the sources anew.
 */
import type { ParticipantsStore } from '../../participants';
import type { InviteOrAddParticipantsPort } from '../contracts';

type Sources = {
  participantsStore: Pick<ParticipantsStore, 'isReadyToInteract' | 'hasOnlyCurrentModerator' | 'hasOnline'>;
  connectionStateStore: { state: { getUser(): string | undefined } };
  /** The user's switch for this window. */
  canShowModal: () => unknown;
};

export class InviteOrAddParticipantsAvailability implements InviteOrAddParticipantsPort {
  constructor(private readonly sources: Sources) {}

  readonly hasSynced = () => this.sources.participantsStore.isReadyToInteract;

  readonly hasOnline = () => this.sources.participantsStore.hasOnline(this.ownNumber);

  readonly hasAvailableToShowInviteOrAddParticipants = () => {
    // When the store says no, the user's switch isn't read and its type isn't checked.
    if (!this.sources.participantsStore.hasOnlyCurrentModerator(this.ownNumber)) return false;
    // A promise, as the notificator's commands give, would always pass for a yes.
    const canShow = this.sources.canShowModal();
    if (typeof canShow !== 'boolean') throw new TypeError('Modal availability requires a synchronous state port');
    return canShow;
  };

  private get ownNumber() {
    return this.sources.connectionStateStore.state.getUser();
  }
}
