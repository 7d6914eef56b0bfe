/*
 * Lets the user choose people for a group call and start it at once or plan it for later. The
 * numbers passed in are matched against the contacts and the address book to make the first
 * selection, which useContactsSelection then takes over. The call button reads that selection
 * together with the switch, the start and the duration kept here, and sends one of two requests.
 * While a request runs, the button is disabled so that the same call is not sent twice.
 */
import { Button, Loader, LoaderWrapper, ToggleSwitch } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useMemo, useState } from 'react';

import { useMessages } from '../../shared';
import { ContactLoaderLine, PAGE_SIZE, panelBlock } from '../lists/listParts';
import { ContactsPicker } from '../picking/ContactsPicker';
import { excludeByNumbers, type Selected, toSelected, useContactsSelection } from '../picking/selection';
import type { ContactsPorts, WithPorts } from '../ports';
import type { PlannedGroupCall } from './GroupCallPlanner';
import { GroupCallDateTimePickers, GroupCallDurationList } from './plannerFields';

export type GroupCallAsideProps = WithPorts & {
  /** Who is chosen at first, separated by commas. */
  numbers?: string;
  createScheduledTemporaryConference: (call: Required<PlannedGroupCall>) => Promise<void>;
  createTemporaryConferenceAndCall: (participants: string[]) => Promise<void>;
};

const debug = createDebugLogger('GroupCall');

/** Whoever is in both lists is chosen among the contacts alone, and so is called once. */
function preselect(
  { contactsStore, addressBookStore, getContactsWithoutUser }: ContactsPorts,
  numbers: string,
): Selected[] {
  // Splitting an empty text gives one empty entry, which would match an entry without a number, so
  // empty parts are dropped: '2004,,2150' leaves 2004 and 2150. Numbers are compared as exact
  // text, and one that neither list has is left out without a message.
  const wanted = new Set(numbers.split(',').filter(Boolean));
  const pick = (entries: readonly Selected[]) =>
    getContactsWithoutUser(entries).filter(({ number }) => wanted.has(number));
  const contacts = pick(contactsStore.allContacts);
  return [...contacts, ...excludeByNumbers(pick(addressBookStore.allContacts), contacts)].map(toSelected);
}

export const GroupCallAside = observer(function GroupCallAside({ ports, numbers = '', ...calls }: GroupCallAsideProps) {
  const { contactsStore, addressBookStore, getContactsWithoutUser } = ports;
  const formatMessage = useMessages();
  // Worked out again only when ports or numbers change by identity. Contacts that arrive later do
  // not alter it, so the lists should be loaded before this is opened.
  const preselected = useMemo(() => preselect(ports, numbers), [ports, numbers]);
  const selection = useContactsSelection(preselected);
  const [isPlannedGroupCall, setIsPlannedGroupCall] = useState(false);
  const [isRequestInProgress, setIsRequestInProgress] = useState(false);
  // Undefined until the pickers are first shown, as they propose a start when they mount.
  const [timestamp, setTimestamp] = useState<number>();
  const [duration, setDuration] = useState('1');

  // A number rather than a boolean, for the subtraction in the sort below: with b preselected and
  // a not, 1 - 0 puts b first. Equal pairs give 0 and keep the order of the store.
  const isPreselected = (contact: Selected) => Number(preselected.some(({ uuid }) => uuid === contact.uuid));
  // toSorted makes a new array and leaves the source as it was. The order follows the first
  // selection and not the current one, so rows do not jump while the user ticks them.
  const contacts = getContactsWithoutUser(contactsStore.allContacts).toSorted(
    (a, b) => isPreselected(b) - isPreselected(a),
  );

  const call = () => {
    const participants = selection.selectedContacts.map(({ number }) => number);
    setIsRequestInProgress(true);
    // The start stays in the state after the switch is turned off again, so the switch has to be
    // tested as well as the timestamp.
    const request =
      isPlannedGroupCall && timestamp !== undefined
        ? calls.createScheduledTemporaryConference({ participants, timestamp, duration })
        : calls.createTemporaryConferenceAndCall(participants);
    // A failure is just logged here. The form is released after success and failure alike, with
    // the selection untouched, so the user can try again.
    request.catch((error: unknown) => debug('error', error)).finally(() => setIsRequestInProgress(false));
  };

  return (
    <ContactsPicker
      ports={ports}
      contacts={contacts}
      addressBook={getContactsWithoutUser(addressBookStore.allContacts)}
      selection={selection}
      disabled={isRequestInProgress}
      limit={Math.max(selection.countSelectedContacts, PAGE_SIZE)}
      loaderLine={<ContactLoaderLine contactsStore={contactsStore} />}
      action={
        <Button
          raised
          size="small"
          disabled={isRequestInProgress || !selection.isAvailableToAddParticipants}
          onClick={call}
        >
          {formatMessage(messagesDescriptors.call)}
        </Button>
      }
      onBack={ports.navigation.toDialpad}
    >
      <div className={`${panelBlock.element('block')} ${panelBlock.element('stack')}`}>
        <ToggleSwitch
          name="is-planned-group-call"
          label={formatMessage(messagesDescriptors.isPlannedGroupCall)}
          checked={isPlannedGroupCall}
          onChange={setIsPlannedGroupCall}
        />
        {isPlannedGroupCall && (
          <>
            <GroupCallDateTimePickers timestamp={timestamp} setTimestamp={setTimestamp} />
            <LoaderWrapper>
              <GroupCallDurationList duration={duration} setDuration={setDuration} />
              <Loader align="bottom" active={isRequestInProgress} />
            </LoaderWrapper>
          </>
        )}
      </div>
    </ContactsPicker>
  );
});
