/*
 * Builds a menu entry and its dialog as a pair around one observable flag. Choosing the entry
 * closes the menu and raises the flag; the dialog host, rendered apart from the menu, observes it
 * and shows the late-loaded form until the flag drops.
 */
import { Icon, ListItem } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { action, observable } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';

import type { ParticipantsMenuEntry, ParticipantsMenuItemProps } from '../../participants';
import { createLateView, useMessages } from '../../shared';
import type { RemoteBrowserSources } from '../contracts';

/** The entry of a participants menu, and the dialog that outlives the menu. */
export function createAddSurfoParticipantButton(sources: RemoteBrowserSources): Required<ParticipantsMenuEntry> {
  const LateDialog = createLateView(async () => (await import('../late')).AddSurfoParticipantDialog, {
    fetch: 'first-use',
  });
  // The flag belongs to one call of the factory, so Item and Dialog must come from the same call.
  // Calling it on each render would give a closed flag and new component types, which React would
  // remount.
  const isOpen = observable.box(false);
  const open = action(() => isOpen.set(true));
  const close = action(() => isOpen.set(false));

  function AddSurfoParticipantButton({ closeMenu }: ParticipantsMenuItemProps) {
    const formatMessage = useMessages();
    const onClick = () => {
      closeMenu();
      open();
    };
    return (
      <ListItem variant="popup" graphic={<Icon icon="language" color="gray" />} onClick={onClick}>
        {formatMessage(texts.addSurfoParticipant)}
      </ListItem>
    );
  }

  const Dialog = observer(function AddSurfoParticipantHost() {
    // A dialog that went with its call must not come back in the next one.
    useEffect(() => close, []);
    return isOpen.get() ? <LateDialog {...sources} onClose={close} /> : null;
  });
  return { Item: AddSurfoParticipantButton, Dialog };
}
