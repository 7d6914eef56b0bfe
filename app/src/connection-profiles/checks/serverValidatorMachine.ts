/*
 * Holds the rules for how the status of a server check may change, as a pure function over an
 * XState machine. No actor runs: the caller stores the status and passes it in with the next
 * event.
 */
import { createMachine, transition } from 'xstate';

export type ServerValidatorStatus =
  'idle' | 'validating' | 'successLoginPassword' | 'successLoginPasswordPlusOAuth' | 'error';

export type ServerValidatorEvent =
  | 'EVENT_START_VALIDATING'
  | 'EVENT_VALIDATION_SUCCESS_LOGIN_PASSWORD'
  | 'EVENT_VALIDATION_SUCCESS_LOGIN_PASSWORD_PLUS_OAUTH'
  | 'EVENT_VALIDATION_ERROR'
  | 'EVENT_CANCEL';

/**
 * A start is accepted in every state, as it is declared at the root. Results count during
 * `validating` alone, so a success that comes after a cancel leaves `idle` as it is.
 */
const serverValidatorMachine = createMachine({
  id: 'server-validator',
  initial: 'idle',
  on: { EVENT_START_VALIDATING: '.validating' },
  states: {
    idle: {},
    validating: {
      on: {
        EVENT_VALIDATION_SUCCESS_LOGIN_PASSWORD: 'successLoginPassword',
        EVENT_VALIDATION_SUCCESS_LOGIN_PASSWORD_PLUS_OAUTH: 'successLoginPasswordPlusOAuth',
        EVENT_VALIDATION_ERROR: 'error',
        EVENT_CANCEL: 'idle',
      },
    },
    successLoginPassword: {},
    successLoginPasswordPlusOAuth: {},
    error: {},
  },
});

export function nextValidatorStatus(status: ServerValidatorStatus, type: ServerValidatorEvent): ServerValidatorStatus {
  // The snapshot is rebuilt from the bare status on each call. `transition` gives the next
  // snapshot and its actions; the first is all that's needed here.
  const snapshot = serverValidatorMachine.resolveState({ value: status, context: {} });
  return transition(serverValidatorMachine, snapshot, { type })[0].value as ServerValidatorStatus;
}
