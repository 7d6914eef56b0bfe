import { compareStructural, reaction } from 'mobx';

import type { ConnectionState } from '../connection';
import type { CallHistoryStore, StartedCall } from './store/CallHistoryStore';

type Sources = {
  callHistoryStore: CallHistoryStore;
  connectionStateStore: Pick<ConnectionState, 'state'>;
  /** The PIN with which this very call was dialled. */
  getDialedPin: (call: ConnectionState['state']) => string | undefined;
  hasStartedOutgoingCall: () => boolean;
};

/** A caller names himself as he likes, and the storage holds two hundred of them. */
const LONGEST_NAME = 200;
const cut = (text: string) => text.slice(0, LONGEST_NAME);

/** Records the calls of one connection. Returns the end of that. */
export function writeCallHistory({
  callHistoryStore,
  connectionStateStore: { state },
  getDialedPin,
  hasStartedOutgoingCall,
}: Sources): () => void {
  let isRecording = false;

  function record({
    callerId = '',
    number,
    ...call
  }: Pick<StartedCall, 'type' | 'number' | 'dialedPin' | 'callerId' | 'groupCallNumbers'>): boolean {
    const serverUrl = state.getSipServerUrl();
    const serverIp = state.getSipServerIp();
    if (!serverUrl || !serverIp) return false;
    const other = { number: number && cut(number), callerId: cut(callerId) };
    callHistoryStore.startCall({ ...call, ...other, serverUrl, serverIp, startTime: Date.now() });
    return true;
  }

  const close = () => callHistoryStore.endCall({ endTime: Date.now() });

  function startRecording() {
    const isAnswered = state.getAnswer();
    isRecording = record({
      type: isAnswered ? 'SUCCESSFUL_INCOMING_CALL' : 'SUCCESSFUL_OUTGOING_CALL',
      number: (state.getNumber() ?? state.getIncomingNumber()) || state.getNumberToCallLater(),
      dialedPin: getDialedPin(state),
      callerId: isAnswered ? state.getIncomingDisplayName() : '',
      groupCallNumbers: state.getGroupCallNumbers(),
    });
  }

  function stopRecording() {
    if (isRecording) close();
    isRecording = false;
  }

  const hasCall = () =>
    hasStartedOutgoingCall() &&
    Boolean(state.getSipServerUrl() && state.getSipServerIp()) &&
    state.getNumber() !== undefined;

  const getCaller = () => ({ number: state.getIncomingNumber(), callerId: state.getIncomingDisplayName() });
  const recordUnanswered = (type: StartedCall['type'], caller = getCaller()) => {
    if (record({ type, ...caller })) close();
  };
  const watchUnanswered = (hasHappened: () => boolean, type: StartedCall['type']) =>
    reaction(hasHappened, (isNow) => isNow && recordUnanswered(type));

  const watches = [
    reaction(hasCall, (isInCall) => (isInCall ? startRecording() : stopRecording())),
    watchUnanswered(state.hasIncomingFailed, 'MISSED_INCOMING_CALL'),
    watchUnanswered(state.hasIncomingDeclined, 'DECLINED_INCOMING_CALL'),
    // A second caller takes the place of the one who rings, whom nobody can answer any more.
    reaction(
      () => (state.hasIncomingAvailable() ? getCaller() : undefined),
      (caller, replaced) => caller && replaced && recordUnanswered('MISSED_INCOMING_CALL', replaced),
      { equals: compareStructural },
    ),
  ];
  return () => {
    for (const stop of watches.toReversed()) stop();
    // A call that is running ends with the client, and who rings is missed.
    stopRecording();
    if (state.hasIncomingAvailable()) recordUnanswered('MISSED_INCOMING_CALL');
  };
}
