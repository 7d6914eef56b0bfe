/*
 * Checks that automatic answering is held back while a redial is under way and comes into force
 * when that ends. The sources are reduced to what the subscription reads, with two observable
 * flags to change the situation.
 */
import { observable, runInAction } from 'mobx';
import { expect, onTestFinished, test } from 'vitest';

import type { IncomingCallReport } from '../contracts';
import { subscribeOnIncomingCall, type IncomingCallSources } from './subscribeOnIncomingCall';

test('a call that rings while a broken one is placed again is not taken by itself', () => {
  const situation = observable({ isRinging: false, hasRedial: true });
  const noContacts = { getContactByNumber: () => undefined };
  const sources = {
    connectionStateStore: {
      state: {
        hasIncomingAvailable: () => situation.isRinging,
        hasRedial: () => situation.hasRedial,
        getIncomingNumber: () => '1001',
        getIncomingDisplayName: () => 'Anna Adler',
        getSipServerIp: () => undefined,
        getSipServerUrl: () => 'conf.example.org',
      },
    },
    connectionSettingsStore: {},
    contactsStore: noContacts,
    addressBookStore: noContacts,
    appSettingsState: { isAutoAnswer: true },
    mediaDevicesStore: { state: { systemDevices: { getSelfView: () => ({}) } } },
  } as unknown as IncomingCallSources;
  const reports: IncomingCallReport[] = [];
  onTestFinished(subscribeOnIncomingCall(sources, (report) => reports.push(report)));

  // Two separate actions, because MobX runs reactions after an action ends: changed together, the
  // flags would produce one report and the first state would go unseen.
  runInAction(() => (situation.isRinging = true));
  runInAction(() => (situation.hasRedial = false));
  const answers = reports.map((report) => report.isAvailable && report.data.autoAnswerIncomingCall);
  // Exactly two reports are expected. Nothing is reported at the start, and the end of the redial
  // alone, with the same caller, is enough for the second.
  expect(answers).toMatchObject([{ isAutoAnswerIncomingCall: false }, { isAutoAnswerIncomingCall: true }]);
});
