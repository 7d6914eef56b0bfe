/*
 * Connects the call switch to the stores and call commands of the page, and returns the component
 * that draws its modals. The parts are first adapted to the interface of the switch's core, the
 * store is built on that, and the modals read the store. The store is owned by the page and not by
 * the component, so it outlives any single drawing.
 */
import type { ComponentType } from 'react';

import { createCallSwitchCoreApi, createCallSwitchStore } from '../../call-switch';
import { createLateView, withNextActionPriority } from '../../shared';
import type { Needs } from '../parts';

/** The store listens from here on, whether or not anything is drawn. Only its modals come late. */
export function createCallSwitch(
  parts: Needs<
    | 'constructOwned'
    | 'actionsOrchestrator'
    | 'shellApi'
    | 'notificator'
    | 'appState'
    | 'appSettingsState'
    | 'connectionSettingsStore'
    | 'userConnectionStateStore'
    | 'mediaDevicesStore'
    | 'contactsStore'
    | 'addressBookStore'
    | 'streamsStore'
    | 'participantsStore'
    | 'userConferenceStore'
    | 'temporaryConferenceRequester'
    | 'hasCallInProgress'
    | 'hangUpAllCalls'
    | 'callToServerByNumber'
    | 'callWhenConnected'
    | 'giveUpStarts'
    | 'answerIncomingCall'
    | 'answerAndMaybeMuteMicrophone'
    | 'declineIncomingCall'
    | 'signalizatorCallToServerByNumberWithConditionalConfirm'
    | 'signalizatorCallToServerByNumberWithFullConfirm'
    | 'signalizatorGoToStream'
    | 'signalizatorGroupCall'
    | 'signalizatorHangUp'
  >,
): ComponentType {
  // The spread comes first so that the entries after it win. `callToServerByNumber` has to be
  // replaced: the part takes a plain number, while the switch passes an object.
  const coreApi = createCallSwitchCoreApi({
    ...parts,
    connectionStateStore: parts.userConnectionStateStore,
    hangUp: parts.hangUpAllCalls,
    // A number from a link goes through `callWhenConnected`, which gets the call as a function and
    // can hold it back. Any other number is called at once.
    callToServerByNumber: ({ numberToCall, isByLink }) => {
      const call = () => parts.callToServerByNumber(numberToCall);
      // The connection may have gone while the user was asked about the present call.
      return isByLink ? parts.callWhenConnected(numberToCall, call) : call();
    },
    moveToStream: (streamId) => parts.streamsStore.activateStream(streamId),
    startGroupCall: (request) => parts.temporaryConferenceRequester.request(request),
    hasTemporaryConference: () => parts.userConferenceStore.hasTemporaryConference(),
    hasUserAsOnlyOnlineModerator: (user) => parts.participantsStore.hasUserAsOnlyOnlineModerator(user),
  });
  const store = parts.constructOwned(() => createCallSwitchStore({ coreApi }));
  // Wrapped once, outside the component, so that each render passes the same object.
  const actionsOrchestrator = withNextActionPriority(parts.actionsOrchestrator);
  const load = async () => {
    const { CallSwitchModals } = await import('../../call-switch/late');
    return () => <CallSwitchModals store={store} actionsOrchestrator={actionsOrchestrator} />;
  };
  // `isNeeded` is true only while the store names a source for a modal, so it follows the store's
  // state and not the place where the component stands.
  return createLateView(load, { isNeeded: () => store.state.getModalSource() !== undefined });
}
