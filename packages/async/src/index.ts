export { createAbortableRequest, type AbortableRequest } from './abortableRequest';
export { CANCEL_ERROR_ID, createCancelError, isCancelError, type CancelError } from './cancelError';
export { CancelableRequest, type CancelableRequestOptions } from './cancelableRequest';
export { runAsyncCleanups, runCleanups, throwErrors } from './cleanups';
export { createCancelableDelay, type CancelableDelay } from './delay';
export { createLeadingDebounce, type LeadingDebounce } from './leadingDebounce';
export {
  isNotActualError,
  stackPromises,
  type PromiseStack,
  type PromiseStackOptions,
  type StackedTask,
} from './promiseStack';
export {
  isCallLimitError,
  isRepeatCanceledError,
  repeatCalls,
  RepeatedCallsError,
  type RepeatCallsOptions,
  type RepeatedCalls,
} from './repeatCalls';
export { runSequentially, type SequentialResult } from './runSequentially';
