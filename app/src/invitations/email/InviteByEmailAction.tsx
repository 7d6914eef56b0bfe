/*
 * Draws the menu entry that invites by email. The presenter turns the store's `invite` action into
 * two functions: the component calls one while rendering, to see if the entry is disabled, and the
 * other on a click.
 */
import { Icon, ListItem, useFormatMessage } from '@pelora/clients-ui';
import { StaticPropsViewBuilder, usePropsView } from '@pelora/framework';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import type { EmailInvitationStore } from './createEmailInvitationStore';

class InviteByEmailPresenter extends StaticPropsViewBuilder<EmailInvitationStore> {
  createPropsView() {
    const { invite } = this.store.executableActions;
    // `hasDisabled` is a function so that `canExecute` is read during the observer's render, which
    // can then follow it.
    return { hasDisabled: () => !invite.canExecute(), onInvite: () => invite.execute() };
  }
}

/** An entry of a menu. Its store is not its own: the menu is gone before the server has told the PIN. */
export const InviteByEmailAction = observer(function InviteByEmailAction({
  store,
  closeMenu,
}: {
  store: EmailInvitationStore;
  closeMenu: () => void;
}) {
  const formatMessage = useFormatMessage();
  const { hasDisabled, onInvite } = usePropsView(InviteByEmailPresenter, { store });
  const onClick = () => {
    // Not awaited: the store owns the action, so the menu can close right after the start.
    onInvite();
    closeMenu();
  };
  return (
    <ListItem variant="popup" graphic={<Icon icon="email" color="gray" />} disabled={hasDisabled()} onClick={onClick}>
      {formatMessage(texts.inviteByEmail)}
    </ListItem>
  );
});
