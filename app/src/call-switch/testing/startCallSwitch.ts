/*
 * Runs the store on a fake core API for tests. Signalizators stand for the places where requests
 * come from, two MobX boxes hold the call situation and the window's visibility, and the fake port
 * writes its deeds as short strings into `done`, so that a test can compare one ordered list. A
 * test makes a request through `wishes`, answers it through `questions` and moves the situation
 * with `become`.
 */
import { deferred } from '@pelora/utils';
import { observable, runInAction } from 'mobx';
import { onTestFinished } from 'vitest';

import type { CallRequest, GroupCallRequest, StreamRequest } from '../../calls';
import { PromiseSignalizator } from '../../shared';
import type { CallSwitchCoreApi, IncomingCallDetails, IncomingCallReport } from '../contracts';
import { createCallSwitchStore } from '../store/createCallSwitchStore';

export type Situation = 'outside' | 'inCall' | 'lastModerator';

/** The store over a port that notes what is done, with the user's wishes at hand. */
export function startCallSwitch(initial: Situation, overrides: Partial<CallSwitchCoreApi> = {}) {
  // Observable, because the store's reactions follow the situation through the port's functions
  // and would miss a change of a plain variable.
  const situation = observable.box(initial);
  const isVisible = observable.box(true);
  const setVisible = (value: boolean) => runInAction(() => isVisible.set(value));
  const become = (next: Situation) => runInAction(() => situation.set(next));
  const done: string[] = [];
  const questions: ReturnType<typeof deferred<void>>[] = [];
  const note = (deed: string) => void done.push(deed);
  // The deed is in the list as soon as the call returns, although the promise settles later.
  const perform = async (deed: string) => note(deed);
  // The questions are kept in the order of asking. Resolving one agrees to it, and rejecting it
  // declines.
  const ask = (question: string) => {
    note(`ask ${question}`);
    questions.push(deferred());
    return questions.at(-1)!.promise;
  };
  const hangUp = new PromiseSignalizator();
  const close = new PromiseSignalizator();
  const quit = new PromiseSignalizator();
  const stream = new PromiseSignalizator<StreamRequest>();
  const history = new PromiseSignalizator<CallRequest>();
  const dial = new PromiseSignalizator<CallRequest>();
  const group = new PromiseSignalizator<GroupCallRequest>();
  const reports = new PromiseSignalizator<IncomingCallReport>();

  // The overrides are spread last and win. A test that replaces `hangUp` also loses the change of
  // situation that it makes.
  const store = createCallSwitchStore({
    coreApi: {
      // True for 'lastModerator' too, so both flags hold in that situation, and the store has to
      // ask for the moderator first.
      hasActiveCall: () => situation.get() !== 'outside',
      hasLastModeratorTemporaryConference: () => situation.get() === 'lastModerator',
      hasVisibleWindow: () => isVisible.get(),
      async hangUp() {
        await perform('hang up');
        // The list of participants goes before the call does.
        become('inCall');
        // An action apart from the one before, so the reactions run in between and see a last
        // moderator as an ordinary participant for that moment.
        become('outside');
      },
      stopConference: () => perform('stop'),
      callToServerByNumber: ({ numberToCall }) => perform(`call ${numberToCall}`),
      goToStream: (id) => note(`watch ${id}`),
      startGroupCall: ({ participants }) => perform(`call ${participants.join('+')}`),
      answerIncomingCall: () => perform('answer'),
      answerAndMaybeMuteMicrophone: () => perform('answer by itself'),
      declineIncomingCall: () => perform('decline'),
      // Not noted, so that drawing attention does not turn up among the deeds.
      focusApp: () => {},
      exitApp: () => note('quit'),
      closeWindow: () => note('close'),
      showConfirmHangUp: () => ask('leave'),
      showConfirmEndCall: ({ isUnexpected }) => ask(isUnexpected ? 'end, unexpectedly' : 'end'),
      showConfirmOutgoingCall: ({ data }) => ask(data),
      hideConfirmHangUp: () => note('withdraw leave'),
      hideConfirmEndCall: () => note('withdraw end'),
      hideConfirmOutgoingCall: () => note('withdraw call'),
      subscribeOnHangUp: hangUp.onWaitRequest,
      // The request is not passed on, since a CLOSE or QUIT source has no requester to answer.
      subscribeOnCloseWindow: (handler) => close.onWaitRequest(() => handler()),
      subscribeOnExitApp: (handler) => quit.onWaitRequest(() => handler()),
      subscribeOnGoToStream: stream.onWaitRequest,
      subscribeOnOutgoingCallWithFullConfirm: history.onWaitRequest,
      subscribeOnOutgoingCallWithConditionalConfirm: dial.onWaitRequest,
      subscribeOnGroupCall: group.onWaitRequest,
      subscribeOnIncomingCall: (handler) => reports.onWaitRequest(({ data }) => handler(data)),
      ...overrides,
    },
  });
  // The store listens from its creation, so its subscriptions have to end with the test.
  onTestFinished(store.destroy);

  // Given details replace the defaults: `{ incomingNumber: '1002' }` rings as another caller with
  // the rest unchanged. Automatic answering is off unless asked for, and then has 5000 ms.
  const ring = (details: Partial<IncomingCallDetails> = {}, isAutoAnswerIncomingCall = false) =>
    void reports.waitRequest({
      isAvailable: true,
      data: {
        incomingNumber: '1001',
        displayName: 'Anna Adler',
        sipServerUrl: 'conf.example.org',
        isAvailableAnswerIncomingCall: true,
        autoAnswerIncomingCall: { isAutoAnswerIncomingCall, timeoutMsAutoAnswerIncomingCall: 5000 },
        ...details,
      },
    });
  // A wish with a requester returns its promise, which a test can expect to resolve or reject.
  // `close`, `quit` and `ring` resolve without waiting for the store.
  const wishes = {
    hangUp: () => hangUp.waitRequest(),
    close: async () => void close.waitRequest(),
    quit: async () => void quit.waitRequest(),
    stream: () => stream.waitRequest({ streamId: '7' }),
    history: () => history.waitRequest({ numberToCall: '3002', nameCallSource: 'Board' }),
    dial: () => dial.waitRequest({ numberToCall: '3001' }),
    // Takes the same way as `dial`, but `isByLink` turns the question 'end' into 'end,
    // unexpectedly'.
    link: () => dial.waitRequest({ numberToCall: '3001', isByLink: true }),
    group: () => group.waitRequest({ participants: ['1001', '1003'], description: 'Anna, Clara', active: true }),
    ring: async () => ring(),
  };
  const stopRinging = () => void reports.waitRequest({ isAvailable: false });
  return { store, done, questions, wishes, become, setVisible, ring, stopRinging };
}
