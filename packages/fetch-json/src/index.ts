export {
  isAbortedOrCanceled,
  isInvalidCredentialsFailure,
  isRetryableRequestError,
  isServerTrouble,
  isTemporaryFailure,
  mayAnswerLater,
  saysNothing,
} from './failureClasses';
export { fetchJson, type JsonAnswer } from './fetchJson';
export * as fetchJsonErrors from './fetchJsonErrors';
export * from './fetchJsonErrors';
export { HttpStatus } from './httpStatus';
