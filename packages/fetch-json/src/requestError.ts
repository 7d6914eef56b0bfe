import { HttpStatus } from './httpStatus';

export type RequestErrorId =
  | 'ID_400_ERROR'
  | 'ID_401_ERROR'
  | 'ID_403_ERROR'
  | 'ID_404_ERROR'
  | 'ID_406_ERROR'
  | 'ID_408_ERROR'
  | 'ID_422_ERROR'
  | 'ID_499_ERROR'
  | 'ID_500_ERROR'
  | 'ID_503_ERROR'
  | 'ID_507_ERROR'
  | 'ID_NETWORK_ERROR'
  | 'ID_ABORT_ERROR'
  | 'ID_NOT_SUPPORTED_ERROR';

/** What a request may know of its failure. */
export type RequestErrorFields = {
  /** Missing when no answer came. */
  status?: number;
  url?: string;
  /** As the caller gave them, so with the headers that name a token: mask it before you show or store it. */
  options?: RequestInit;
  response?: { status: number; statusText: string; headers: Record<string, string> };
  /** The server's answer, where it was JSON. */
  json?: unknown;
  /** What the platform raised. */
  error?: unknown;
};

/**
 * Every failed request rejects with one of these: a plain record, not an `Error`. Tell them apart by `id` only, since
 * `message` is a word that several share.
 */
export type RequestError = RequestErrorFields & { id: RequestErrorId; message: string };

type Kind = Pick<RequestError, 'id' | 'message'>;

const OTHER_KIND: Kind = { id: 'ID_NOT_SUPPORTED_ERROR', message: 'Not supported request' };
const ABORTED_KIND: Kind = { id: 'ID_ABORT_ERROR', message: 'abortError' };

const KINDS = new Map<number, Kind>([
  [HttpStatus.BAD_REQUEST_400, { id: 'ID_400_ERROR', message: 'badRequest' }],
  [HttpStatus.UNAUTHORIZED_401, { id: 'ID_401_ERROR', message: 'notSupported' }],
  [HttpStatus.FORBIDDEN_403, { id: 'ID_403_ERROR', message: 'accessDenied' }],
  [HttpStatus.NOT_FOUND_404, { id: 'ID_404_ERROR', message: 'Not supported request' }],
  [HttpStatus.NOT_ACCEPTABLE_406, { id: 'ID_406_ERROR', message: 'notAcceptable' }],
  [HttpStatus.REQUEST_TIMEOUT_408, { id: 'ID_408_ERROR', message: 'timeoutError' }],
  [HttpStatus.UNPROCESSABLE_ENTITY_422, { id: 'ID_422_ERROR', message: 'Not supported request' }],
  [HttpStatus.CONNECTION_CLOSED_499, { id: 'ID_499_ERROR', message: 'connectionClosed' }],
  [HttpStatus.INTERNAL_SERVER_ERROR_500, { id: 'ID_500_ERROR', message: 'Not supported request' }],
  [HttpStatus.SERVICE_UNAVAILABLE_503, { id: 'ID_503_ERROR', message: 'serverError' }],
  [HttpStatus.INSUFFICIENT_STORAGE_507, { id: 'ID_507_ERROR', message: 'Not supported request' }],
  [HttpStatus.NETWORK_ERROR, { id: 'ID_NETWORK_ERROR', message: 'networkError' }],
]);

const IDS: ReadonlySet<unknown> = new Set([...KINDS.values(), ABORTED_KIND, OTHER_KIND].map(({ id }) => id));

/** The kind that belongs to a status, with the given fields. An `id` or `message` among them is replaced. */
export function createErrorByStatus(status: number, fields: RequestErrorFields = {}): RequestError {
  return { ...fields, ...(KINDS.get(status) ?? OTHER_KIND) };
}

export function createCustomError<Fields extends object>(
  message: string,
  fields?: Fields,
): Fields & { message: string } {
  return { ...(fields as Fields), message };
}

export const createUnauthorizedError = (fields?: RequestErrorFields) =>
  createErrorByStatus(HttpStatus.UNAUTHORIZED_401, fields);

export const createNotSupportedError = (fields?: RequestErrorFields) =>
  createErrorByStatus(HttpStatus.NOT_SUPPORTED, fields);

export const createTimeoutError = (fields?: RequestErrorFields) =>
  createErrorByStatus(HttpStatus.REQUEST_TIMEOUT_408, { ...fields, status: HttpStatus.REQUEST_TIMEOUT_408 });

export const createNetworkError = (fields?: RequestErrorFields) =>
  createErrorByStatus(HttpStatus.NETWORK_ERROR, fields);

export const createAbortedError = (fields?: RequestErrorFields): RequestError => ({ ...fields, ...ABORTED_KIND });

const resolveHasId =
  (id: RequestErrorId) =>
  (error: unknown): error is RequestError =>
    readId(error) === id;

export const has400Error = resolveHasId('ID_400_ERROR');
export const has401Error = resolveHasId('ID_401_ERROR');
export const has403Error = resolveHasId('ID_403_ERROR');
export const has404Error = resolveHasId('ID_404_ERROR');
export const has406Error = resolveHasId('ID_406_ERROR');
export const has408Error = resolveHasId('ID_408_ERROR');
export const has422Error = resolveHasId('ID_422_ERROR');
export const has499Error = resolveHasId('ID_499_ERROR');
export const has507Error = resolveHasId('ID_507_ERROR');
export const hasNetworkError = resolveHasId('ID_NETWORK_ERROR');
/** The caller gave the request up. Pipelines and the shell's requests reject with a cancel error instead. */
export const hasAborted = resolveHasId('ID_ABORT_ERROR');

/** True for every `RequestError`, whatever its id. */
export function hasNotSupportedError(error: unknown): error is RequestError {
  return IDS.has(readId(error));
}

export function hasFailServerError(error: unknown): error is RequestError {
  return hasNotSupportedError(error) && (error.status ?? 0) >= HttpStatus.INTERNAL_SERVER_ERROR_500;
}

const DEADLOCK = {
  code: 'generic.httpKernelException',
  message:
    'SQLSTATE[40001]: Serialization failure: 1213 Deadlock found when trying to get lock; try restarting transaction',
};

/** The server's database gave up this request in favour of another: the same request may succeed at once. */
export function hasDeadLockError(error: unknown): error is RequestError {
  if (!hasNotSupportedError(error)) return false;
  const json = error.json as Partial<typeof DEADLOCK> | null | undefined;
  return json?.code === DEADLOCK.code && json.message === DEADLOCK.message;
}

function readId(error: unknown): unknown {
  return typeof error === 'object' && error !== null && 'id' in error ? error.id : undefined;
}
