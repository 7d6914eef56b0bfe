/*
 * Creates the contacts, the address book and the call history as one stored unit, keeps the
 * history written while calls run, and builds the panel that shows it. `createDialerData` has to
 * come first, since the other two functions work on its `callHistoryStore`. Calls of the user
 * connection and of the session connection end up in that same store.
 */
import { messagesDescriptors } from '@pelora/translations';
import type { ComponentType } from 'react';

import { type CallHistoryStore, DialerData, writeCallHistory } from '../../call-history';
import type { AddressBookStore, ContactsStore } from '../../contacts';
import { createAsideContentObserver, createLateView } from '../../shared';
import type { Needs } from '../parts';

declare module '../parts' {
  interface Parts {
    contactsStore: ContactsStore;
    addressBookStore: AddressBookStore;
    callHistoryStore: CallHistoryStore;
  }
}

export function createDialerData({
  storage,
  constructOwned,
  connectionSettingsStore,
}: Needs<'storage' | 'constructOwned' | 'connectionSettingsStore'>): Needs<
  'contactsStore' | 'addressBookStore' | 'callHistoryStore'
> {
  // One owner creates the three stores and one snapshot saves them. The read and the binding must
  // use the same key, or the saved data would not be found at the next start.
  const { contacts, addressBook, callHistory } = constructOwned(
    () => new DialerData(connectionSettingsStore.getSipServerUrl, storage.read('dailerData')),
    (dialerData) => storage.bindSnapshot('dailerData', () => dialerData.getSnapshot()),
  );
  return { contactsStore: contacts, addressBookStore: addressBook, callHistoryStore: callHistory };
}

export function writeCallHistories({
  effect,
  callHistoryStore,
  notificator,
  getDialedPin,
  userConnectionStateStore: user,
  sessionConnectionStateStore: session,
}: Needs<
  | 'effect'
  | 'callHistoryStore'
  | 'notificator'
  | 'getDialedPin'
  | 'userConnectionStateStore'
  | 'sessionConnectionStateStore'
>): void {
  // The result is only tested for truth, so the user gets one notice however many calls were lost.
  // This effect is registered before the writers below and has nothing to undo.
  effect(() => {
    if (callHistoryStore.endLostCalls()) void notificator.call.errors.disconnectCause.show({ key: 'CALL_LOST' });
    return () => {};
  });
  // The two connections tell by different questions that an outgoing call has begun, so each is
  // paired with its own.
  for (const [connectionStateStore, hasStartedOutgoingCall] of [
    [user, user.state.hasCallInProgress],
    [session, session.state.hasConnectAndCallInProgress],
  ] as const) {
    effect(() =>
      writeCallHistory({
        callHistoryStore,
        getDialedPin,
        connectionStateStore,
        hasStartedOutgoingCall,
      }),
    );
  }
}

/**
 * The panel's code is loaded by the `import()` inside the callback, apart from the code that is
 * needed at the start.
 */
export function createCallHistoryPanel(
  parts: Needs<
    | 'callHistoryStore'
    | 'navigation'
    | 'notificator'
    | 'profileStore'
    | 'connectionSettingsStore'
    | 'getOwnName'
    | 'hasBusyOutgoingCall'
    | 'callToServerByHistoryItemWithFullConfirmation'
  >,
): ComponentType {
  const { callHistoryStore, profileStore, connectionSettingsStore } = parts;
  // Collected anew at each call, because the account, the name and the server can change after the
  // panel is made.
  const getViewer = () => ({
    user: profileStore.state.data.authUserNumber,
    displayName: parts.getOwnName(),
    serverUrlUser: connectionSettingsStore.sipServerUrl,
  });
  return createLateView(async () => {
    const { CallHistoryList, ClearCallHistoryAction, createConfirmedRemovals } =
      await import('../../call-history/late');
    // Made once for each load and shared, so clearing the whole history and removing single items
    // go through the same confirmed removals.
    const removals = createConfirmedRemovals(callHistoryStore, parts.notificator);
    return createAsideContentObserver({
      title: messagesDescriptors.callHistory,
      isIndentationContainer: false,
      AdditionalContent: () => <ClearCallHistoryAction onClick={removals.clearHistoryWithConfirmation} />,
      Content: () => (
        <CallHistoryList
          callHistoryStore={callHistoryStore}
          getViewer={getViewer}
          hasBusyOutgoingCall={parts.hasBusyOutgoingCall}
          callToServer={parts.callToServerByHistoryItemWithFullConfirmation}
          removeFromHistory={removals.removeFromHistoryWithConfirmation}
          toAddContact={parts.navigation.toAddContact}
        />
      ),
    });
  });
}
