/*
 * Builds a menu entry and the dialog it opens as a pair of components that share one observable
 * flag. A click on the entry closes the menu and sets the flag; the dialog observes the same flag,
 * so it then renders, and its `onClose` clears the flag again. The flag belongs to one call of the
 * factory, so each call gives an independent pair.
 */
import { Icon, ListItem } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { action, observable } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';

import type { ParticipantsMenuEntry } from '../../participants';
import { createLateView, useMessages } from '../../shared';
import type { DialogKeys, FastCallApi } from '../contracts';

/** The menu's entry "Add participant", and its dialog. Both are absent while `getConferenceNumber` gives none. */
export function createFastCallListItem({
  getConferenceNumber,
  ...dialogProps
}: DialogKeys & {
  getConferenceNumber: () => string | undefined;
  serverApi: { participantsAPI: FastCallApi };
}): ParticipantsMenuEntry {
  // Made once per factory call, outside the components: a component type created during a render
  // would be new each time, and React would remount the dialog.
  const FastCallDialog = createLateView(async () => (await import('../late')).FastCallDialog);
  const isOpen = observable.box(false);
  const open = action(() => isOpen.set(true));
  const close = action(() => isOpen.set(false));

  return {
    Item: observer(function FastCallListItem({ closeMenu }) {
      const formatMessage = useMessages();
      if (!getConferenceNumber()) return null;
      const onClick = () => {
        closeMenu();
        open();
      };
      return (
        <ListItem variant="popup" graphic={<Icon icon="person_add" color="gray" />} onClick={onClick}>
          {formatMessage(texts.addParticipant)}
        </ListItem>
      );
    }),
    Dialog: observer(function FastCallHost() {
      const conference = getConferenceNumber();
      // It must not come back by itself in the next conference, or with the panel.
      useEffect(() => (conference ? close : undefined), [conference]);
      // Comes after the effect, because React needs the same hooks to run on every render.
      if (!conference || !isOpen.get()) return null;
      return <FastCallDialog {...dialogProps} conference={conference} onClose={close} />;
    }),
  };
}
