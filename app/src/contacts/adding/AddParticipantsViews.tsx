/*
 * Two components show a contacts picker for bringing more people into a call: one for a
 * conference, one for a call between two parties. Both build their candidates with the same
 * helper, which drops whoever is already present, and each holds the picked contacts in a
 * selection of its own. The conference view hands its request over and goes back at once, while
 * the peer-to-peer view stays, with a loader and a disabled button, until the attempt settles.
 */
import { Button, Loader } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';

import { useMessages } from '../../shared';
import { ContactsPicker } from '../picking/ContactsPicker';
import { excludeByNumbers, useContactsSelection } from '../picking/selection';
import type { ContactsPorts, WithPorts } from '../ports';
import type { AddParticipantsToConference } from './addParticipants';
import { createTemporaryConferenceFromPeerToPeer, type PeerToPeerPorts } from './peerToPeer';

type Present = readonly { readonly number: string }[];

/**
 * Both lists go through the same two steps: the numbers already present are excluded first, and
 * the rest is passed to getContactsWithoutUser.
 */
const getCandidates = (
  { contactsStore, addressBookStore, getContactsWithoutUser }: ContactsPorts,
  present: Present,
) => ({
  contacts: getContactsWithoutUser(excludeByNumbers(contactsStore.allContacts, present)),
  addressBook: getContactsWithoutUser(excludeByNumbers(addressBookStore.allContacts, present)),
});

function AddButton(props: { disabled?: boolean; onClick: () => void }) {
  const formatMessage = useMessages();
  return (
    <Button raised size="small" {...props}>
      {formatMessage(messagesDescriptors.add)}
    </Button>
  );
}

export type AddParticipantsAsideViewProps = WithPorts & {
  getParticipants: () => Present;
  getConference: () => string | undefined;
  getServerUrl: () => string | undefined;
  addParticipantsToConference: AddParticipantsToConference;
  toParticipants: () => void;
};

/** For the conference that the user is in, or the one whose stream is watched. */
export const AddParticipantsAsideView = observer(function AddParticipantsAsideView(
  props: AddParticipantsAsideViewProps,
) {
  const { ports, toParticipants } = props;
  const selection = useContactsSelection();
  const add = () => {
    const conference = props.getConference();
    // Without a conference or a server URL the click does nothing: no request is sent and the view
    // stays open.
    if (!conference || !props.getServerUrl()) return;
    const participants = selection.selectedContacts.map(({ number }) => ({ number, call: true }));
    // Not awaited, so the participants view opens before the server has answered. By its contract
    // the promise does not reject, so nothing has to be caught here.
    void props.addParticipantsToConference({ conference, participants });
    toParticipants();
  };
  return (
    <ContactsPicker
      {...getCandidates(ports, props.getParticipants())}
      ports={ports}
      selection={selection}
      action={selection.isAvailableToAddParticipants && <AddButton onClick={add} />}
      onBack={toParticipants}
    />
  );
});

export const AddParticipantsPeerToPeerView = observer(function AddParticipantsPeerToPeerView({
  ports,
  call,
}: WithPorts & { call: PeerToPeerPorts }) {
  const selection = useContactsSelection();
  const [isRunning, setIsRunning] = useState(false);
  const number = call.connection.getNumber();
  const add = () => {
    setIsRunning(true);
    const participantsNumbers = selection.selectedContacts.map((entry) => entry.number);
    // Runs after a failure and after an early return too, so the button can't stay disabled.
    // Nothing here clears the selection.
    void createTemporaryConferenceFromPeerToPeer(call, { participantsNumbers }).finally(() => setIsRunning(false));
  };
  return (
    <ContactsPicker
      {...getCandidates(ports, number ? [{ number }] : [])}
      ports={ports}
      selection={selection}
      action={<AddButton disabled={isRunning || !selection.isAvailableToAddParticipants} onClick={add} />}
      loaderLine={<Loader align="bottom" active={isRunning} />}
      onBack={ports.navigation.toParticipantsPeerToPeer}
    />
  );
});
