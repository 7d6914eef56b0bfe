/*
 * Holds the form of a fast call and runs its request. A MobX-State-Tree model keeps protocol,
 * typed number and status, and its views derive the error and whether a call may start. `submit`
 * moves the status to requested and then to success or a kind of failure, and `cancel` puts it
 * back to initial. `destroy` has to be the last call.
 */
import { CancelableRequest, isCancelError } from '@pelora/async';
import { cleanCopied } from '@pelora/utils';
import { hasNoAnswerError, hasNotExistParticipantError } from '@pelora/vcs-api';
import { destroy, isAlive, types } from 'mobx-state-tree';

import type { FastCallApi } from '../contracts';

export const FAST_CALL_PROTOCOLS = ['SIP', 'H323'] as const;

/**
 * Counted after cleaning: 130 characters pass, 131 don't.
 */
const MAX_NUMBER_LENGTH = 130;
// "A-z" lets the six signs between the two alphabets pass, too.
const USER = String.raw`[A-z\d\-_.]+`;
/**
 * The last part takes small letters only: `vcs.example` matches, `vcs.Example` doesn't.
 */
const DOMAIN = String.raw`(?:\w(?:[\w-]*\w)?\.)+[a-z]{2,}`;
const IP_ADDRESS = String.raw`\d{1,3}(?:\.\d{1,3}){3}`;
const NUMBER = new RegExp(`^${USER}(?:@(?:${DOMAIN}|${IP_ADDRESS}))?$`);

const STATUSES = ['INITIAL', 'REQUESTED', 'FAILED', 'NO_ANSWER', 'SUCCESSFUL', 'ERROR_UNKNOWN'] as const;
type Status = (typeof STATUSES)[number];

const FastCallModel = types
  .model('FastCall', {
    protocol: 'SIP',
    number: '',
    isActiveErrorNumber: false,
    status: types.optional(types.enumeration(STATUSES), 'INITIAL'),
  })
  .views((self) => ({
    // The checks and the request both use this form, while `number` stays as typed.
    get numberToCall() {
      return cleanCopied(self.number);
    },
    // The first check that fails decides, and `undefined` means there is no error.
    get errorNumber() {
      if (!this.numberToCall) return 'fieldIsRequired';
      if (this.numberToCall.length > MAX_NUMBER_LENGTH) return 'participantNumberIsTooLong';
      return NUMBER.test(this.numberToCall) ? undefined : 'participantNumberIsNotValid';
    },
    get isRequestedFastCall() {
      return self.status === 'REQUESTED';
    },
    get isErrorFailedFastCall() {
      return self.status === 'FAILED';
    },
    get isErrorNoAnswerFastCall() {
      return self.status === 'NO_ANSWER';
    },
    get isErrorUnknownFastCall() {
      return self.status === 'ERROR_UNKNOWN';
    },
    get isAvailableFastCall(): boolean {
      return self.protocol !== '' && !this.errorNumber && !this.isRequestedFastCall;
    },
  }))
  .actions((self) => ({
    setProtocol(protocol: string) {
      self.protocol = protocol;
    },
    setNumber(number: string) {
      self.number = number;
    },
    setActiveErrorNumber() {
      self.isActiveErrorNumber = true;
    },
    setStatus(status: Status) {
      self.status = status;
    },
  }));

function toFailureStatus(error: unknown): Status {
  if (hasNotExistParticipantError(error)) return 'FAILED';
  return hasNoAnswerError(error) ? 'NO_ANSWER' : 'ERROR_UNKNOWN';
}

export type FastCall = ReturnType<typeof createFastCall>;

/** Has the server call one number into a conference. */
export function createFastCall(conference: string, participantsApi: FastCallApi) {
  const state = FastCallModel.create();
  const requester = new CancelableRequest(() =>
    participantsApi.requestFastCall({ data: { conference, number: state.numberToCall, type: state.protocol } }),
  );

  /** The phone rings on: only the answer is ignored. */
  function cancel(): void {
    // Without this, closing or resubmitting would wipe the reason of an earlier failure.
    if (!requester.requested) return;
    requester.cancelRequest();
    state.setStatus('INITIAL');
  }

  async function submit(): Promise<void> {
    // Must precede the check: a call still under way would make `isAvailableFastCall` false.
    cancel();
    if (!state.isAvailableFastCall) throw new Error('Invalid fast call fields');
    state.setStatus('REQUESTED');
    try {
      await requester.request();
      // The dialog may have gone meanwhile, and a destroyed tree must not be changed.
      if (isAlive(state)) state.setStatus('SUCCESSFUL');
    } catch (error) {
      // A cancelled call leaves the status alone, since `cancel` has reset it and a newer `submit`
      // may have set it again. The error is still thrown, so the caller doesn't take the call for
      // a success.
      if (isAlive(state) && !isCancelError(error)) state.setStatus(toFailureStatus(error));
      throw error;
    }
  }

  // Model actions are bound to their instance, so they work when taken off it.
  const { setProtocol, setNumber, setActiveErrorNumber } = state;
  return {
    state,
    commands: { setProtocol, setNumber, setActiveErrorNumber, submit, cancel },
    destroy() {
      // Comes first because it may still set the status, which needs a living tree.
      cancel();
      destroy(state);
    },
  };
}
