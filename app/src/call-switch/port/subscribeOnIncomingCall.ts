/*
 * Turns the connection's state into reports about the ringing call. `readCall` gathers the
 * observable values, a reaction compares them with the previous ones, and on a difference the
 * effect adds server and contact name and calls back. What the effect reads is not tracked: a
 * contact renamed while the call rings causes no report of its own.
 */
import { compareStructural, reaction } from 'mobx';

import type { ConnectionState } from '../../connection';
import { createPrepareNumber, type AddressBookStore, type ContactsStore } from '../../contacts';
import type { MediaDevices } from '../../media-devices';
import type { IncomingCallReport } from '../contracts';

export type IncomingCallSources = {
  connectionStateStore: ConnectionState;
  connectionSettingsStore: { readonly sipServerUrl?: string };
  contactsStore: Pick<ContactsStore, 'getContactByNumber'>;
  addressBookStore: Pick<AddressBookStore, 'getContactByNumber'>;
  appSettingsState: { readonly isAutoAnswer: boolean };
  mediaDevicesStore: MediaDevices;
};

/**
 * In milliseconds.
 */
const AUTO_ANSWER_TIMEOUT = 5000;

/** Reports changes only. Returns the end of it. */
export function subscribeOnIncomingCall(sources: IncomingCallSources, callback: (report: IncomingCallReport) => void) {
  const { connectionSettingsStore: settings, contactsStore, addressBookStore } = sources;
  const { state } = sources.connectionStateStore;

  // The user's contacts go before the address book, which is asked only if they have no match. The
  // number preparation is built anew each time, since both server values may have changed since
  // the last call.
  const getContactName = (number: string) => {
    const prepareNumber = createPrepareNumber({
      serverUrl: settings.sipServerUrl,
      sipServerIp: state.getSipServerIp(),
    });
    const contact =
      contactsStore.getContactByNumber(number, { prepareNumber }) ??
      addressBookStore.getContactByNumber(number, { prepareNumber });
    return contact?.name;
  };

  // Runs tracked, so each value read here can cause a report, including the picture that appears
  // after the ringing began.
  const readCall = () => {
    // The ringtone asks the same and no more: whatever rings can be declined.
    if (!state.hasIncomingAvailable()) return undefined;
    return {
      incomingNumber: state.getIncomingNumber() ?? '',
      displayName: state.getIncomingDisplayName() ?? '',
      isAvailableAnswerIncomingCall:
        sources.mediaDevicesStore.state.systemDevices.getSelfView().videoTrack !== undefined,
      autoAnswerIncomingCall: {
        // A broken call is placed again: that is the one the user is in.
        isAutoAnswerIncomingCall: sources.appSettingsState.isAutoAnswer && !state.hasRedial(),
        timeoutMsAutoAnswerIncomingCall: AUTO_ANSWER_TIMEOUT,
      },
    };
  };

  // Each run of `readCall` builds a new object, which would count as a change by identity. The
  // structural comparison lets a report through only when a value differs.
  return reaction(
    readCall,
    (call) => {
      if (!call) {
        callback({ isAvailable: false });
        return;
      }
      // With `||` an empty setting also falls back to the server of the connection.
      const sipServerUrl = settings.sipServerUrl || state.getSipServerUrl();
      callback({
        isAvailable: true,
        data: { ...call, sipServerUrl, contactName: getContactName(call.incomingNumber) },
      });
    },
    { equals: compareStructural },
  );
}
