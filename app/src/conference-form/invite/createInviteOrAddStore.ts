/*
 * Creates the store behind the invite-or-add modal: one flag, and a reaction that may raise it.
 * The reaction waits for the first sync, then for the user either to be online or to be no longer
 * alone.
 */
import { Store, StoreReaction } from '@pelora/framework';
import { when } from 'mobx';
import { type Instance, types } from 'mobx-state-tree';

import type { InviteOrAddParticipantsPort } from '../../invitations';

const InviteOrAddParticipantsModel = types
  .model('InviteOrAddParticipants', { isShownModal: false })
  .actions((self) => ({
    showModal() {
      self.isShownModal = true;
    },
    hideModal() {
      self.isShownModal = false;
    },
  }));

type Context = {
  instance: Instance<typeof InviteOrAddParticipantsModel>;
  dependencies: { coreApi: InviteOrAddParticipantsPort };
};

/** Opens the modal once, for a moderator who is alone from the first list until being online. */
class InviteOrAddAutoShowReaction extends StoreReaction<Context> {
  protected run(): () => void {
    const { coreApi } = this.dependencies;
    const isAlone = () => coreApi.hasAvailableToShowInviteOrAddParticipants();
    const decide = () =>
      when(
        () => !isAlone() || coreApi.hasOnline(),
        () => {
          // Either half of the condition may have ended the wait. If someone has joined by then,
          // the modal stays shut, even when the user is online too.
          if (isAlone()) this.instance.showModal();
        },
      );
    // `when` fires once, so a closed modal is not opened again. The second wait is registered as a
    // disposer to end with the reaction.
    return when(
      () => coreApi.hasSynced(),
      () => void this.addDisposer(decide()),
    );
  }
}

export const createInviteOrAddStore = (coreApi: InviteOrAddParticipantsPort) =>
  new Store(() => InviteOrAddParticipantsModel.create(), {
    dependencies: { coreApi },
    executableActionFactories: {},
    reactions: [(context: Context) => new InviteOrAddAutoShowReaction(context)],
    instanceToPublicAPI: (modal) => ({ hasShownModal: () => modal.isShownModal, hideModal: () => modal.hideModal() }),
  }).getPublicAPI();
