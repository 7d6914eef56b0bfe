/*
 * Makes the aside panels where digits are typed: the dial pad, the tone pad and the PIN pads,
 * together with the store that holds the dialed settings. The views come from a lazily imported
 * module, and the loader given to createLateView wraps them with createAsideContentObserver and a
 * title. The dial pad reads the store made by createDialedSettings, so that store has to exist
 * among the parts before the panel is created. Both PIN panels go through the same builder and
 * differ in connection, route and test id.
 */
import { messagesDescriptors } from '@pelora/translations';
import type { ComponentType } from 'react';

import type { ConnectionState } from '../../connection';
import { createConnectionDialedSettingsStore, type ConnectionDialedSettings } from '../../dialing';
import { SESSION_PURGATORY_ROUTE, USER_PURGATORY_ROUTE, type RouteDescription } from '../../navigation';
import { createAsideContentObserver, createLateView } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { Needs } from '../parts';

declare module '../parts' {
  interface Parts {
    sessionConnectionDialedSettingsStore: ConnectionDialedSettings;
  }
}

/**
 * The panels may call this independently: a dynamic import of the same module resolves to the same
 * instance, so its code is evaluated once.
 */
const loadScreens = () => import('../../dialing/late');

/**
 * Hands over a factory instead of a finished store, so the construction happens under the control
 * of constructOwnedModel.
 */
export function createDialedSettings({
  constructOwnedModel,
}: Needs<'constructOwnedModel'>): Needs<'sessionConnectionDialedSettingsStore'> {
  return { sessionConnectionDialedSettingsStore: constructOwnedModel(() => createConnectionDialedSettingsStore()) };
}

export function createDialPadPanel(
  parts: Needs<
    | 'sessionConnectionDialedSettingsStore'
    | 'actionsOrchestrator'
    | 'navigationStore'
    | 'navigation'
    | 'profileStore'
    | 'getKindOfCall'
    | 'hasBusyOutgoingCall'
    | 'callToServerByNumberWithConditionalConfirm'
    | 'callToServerByHistoryItem'
    | 'userConnectionStateStore'
    | 'connectionSettingsStore'
    | 'callHistoryStore'
    | 'contactsStore'
    | 'addressBookStore'
  >,
): ComponentType {
  return createLateView(async () => {
    const { CallDialPad, createDialedValueAutocomplete, DialPadGroupCallButton } = await loadScreens();
    // The getters run at lookup time and see the current input, history and contacts. The server
    // URL is different: it is read once, when the autocomplete is created for a form.
    const createAutocomplete = (form: ConnectionDialedSettings) =>
      createDialedValueAutocomplete({
        getFilter: () => form.dialedValue,
        getCallHistory: () => parts.callHistoryStore.items,
        getContacts: () => parts.contactsStore.allContacts,
        getAddressBook: () => parts.addressBookStore.allContacts,
        sipServerUrl: parts.connectionSettingsStore.sipServerUrl,
      });
    return createAsideContentObserver({
      title: messagesDescriptors.numberDialing,
      isIndentationContainer: false,
      // The explicit props stand after the spread, so they win over a part of the same name. The
      // session's store goes in under the pad's own prop name.
      Content: () => (
        <CallDialPad
          {...parts}
          createAutocomplete={createAutocomplete}
          connectionDialedSettingsStore={parts.sessionConnectionDialedSettingsStore}
        />
      ),
      HeaderContent: () => (
        <DialPadGroupCallButton
          navigationStore={parts.navigationStore}
          hasAllowGroupCall={() => parts.profileStore.state.data.hasAllowGroupCall()}
          hasBusyOutgoingCall={parts.hasBusyOutgoingCall}
          toGroupCall={parts.navigation.toGroupCall}
        />
      ),
    });
  });
}

/** The same for either connection: both send the one mixed track. */
export function createTonePanel({ mediaDevicesStore }: Needs<'mediaDevicesStore'>): ComponentType {
  return createLateView(async () => {
    const { DtmfDialPad } = await loadScreens();
    return createAsideContentObserver({
      title: messagesDescriptors.dtmfCommandEntry,
      // The processor is read from the store while Content renders, not when the panel is created,
      // so the pad gets the one held at that moment.
      Content: () => <DtmfDialPad audioProcessor={mediaDevicesStore.state.audioProcessor} />,
    });
  });
}

export const createUserPinPanel = (parts: Needs<'navigationStore' | 'userConnectionStateStore'>) =>
  createPinPanel(parts, {
    connection: parts.userConnectionStateStore,
    PURGATORY_ROUTE: USER_PURGATORY_ROUTE,
    testid: TOUR_TEST_IDS.dialing.userPinInput,
  });

export const createSessionPinPanel = (parts: Needs<'navigationStore' | 'sessionConnectionStateStore'>) =>
  createPinPanel(parts, {
    connection: parts.sessionConnectionStateStore,
    PURGATORY_ROUTE: SESSION_PURGATORY_ROUTE,
    testid: TOUR_TEST_IDS.dialing.sessionPinInput,
  });

/**
 * The connection and the purgatory route in the pad must be of the same kind, user with user or
 * session with session. The type can't check this, since both connections share one type, so the
 * two callers above have to keep the pairs right.
 */
function createPinPanel(
  { navigationStore }: Needs<'navigationStore'>,
  pad: { connection: ConnectionState; PURGATORY_ROUTE: RouteDescription; testid: string },
): ComponentType {
  return createLateView(async () => {
    const { PurgatoryPinPad } = await loadScreens();
    return createAsideContentObserver({
      title: messagesDescriptors.pinCodeEntry,
      Content: () => <PurgatoryPinPad navigationStore={navigationStore} {...pad} />,
    });
  });
}
