export type { AbortableRequest } from './abortableRequest';
export { CANCEL_ERROR_ID, createCancelError, isCancelError, type CancelError } from './cancelError';
