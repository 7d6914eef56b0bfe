/*
 * Checks how error records are built and how the predicates sort them, without sending a request.
 * The records come from the same factories that `fetchJson` uses, and each is then handed to the
 * predicates, alone or several at once. The tests share nothing but the deadlock text.
 */
import { expect, test } from 'vitest';

import {
  createErrorByStatus,
  createNetworkError,
  createTimeoutError,
  has401Error,
  hasDeadLockError,
  hasFailServerError,
  hasNotSupportedError,
  isInvalidCredentialsFailure,
  isServerTrouble,
  isTemporaryFailure,
} from './index';

/**
 * Has to equal the text in `hasDeadLockError` to the letter, since the two are compared whole.
 */
const DEADLOCK =
  'SQLSTATE[40001]: Serialization failure: 1213 Deadlock found when trying to get lock; try restarting transaction';

test('the kind replaces an id and a message among the fields', () => {
  const fields = { status: 404, id: 'own', message: 'own' };
  expect(createErrorByStatus(404, fields)).toEqual({
    status: 404,
    id: 'ID_404_ERROR',
    message: 'Not supported request',
  });
});

test('a deadlock is known by code and message', () => {
  const create = (code: string) => createErrorByStatus(409, { json: { code, message: DEADLOCK } });
  expect(hasDeadLockError(create('generic.httpKernelException'))).toBe(true);
  expect(hasDeadLockError(create('generic.other'))).toBe(false);
  expect(hasDeadLockError(createErrorByStatus(409, { json: null }))).toBe(false);
});

// Temporary failures are a part of server trouble, so `isTrouble` follows `isTemporary` unless a
// row sets it. The 500 and 429 rows give the status twice: the argument only picks the id and
// message, while the predicates read the field.
test.each<[string, unknown, { isTemporary?: boolean; isTrouble?: boolean; isInvalidCredentials?: boolean }]>([
  ['time limit', createTimeoutError(), { isTemporary: true }],
  ['no network', createNetworkError(), { isTemporary: true }],
  ['a plain fetch without network', new TypeError('Failed to fetch'), { isTemporary: true }],
  ['a marked failure', { hasTemporaryNetworkError: true }, { isTemporary: true }],
  ['401', createErrorByStatus(401), { isInvalidCredentials: true }],
  ['403', createErrorByStatus(403), { isInvalidCredentials: true }],
  ['a marked refusal', { isInvalidCredentials: true }, { isInvalidCredentials: true }],
  ['500', createErrorByStatus(500, { status: 500 }), { isTrouble: true }],
  ['too many requests', createErrorByStatus(429, { status: 429 }), { isTrouble: true }],
  ['nothing', undefined, {}],
])('%s', (_, error, { isTemporary = false, isTrouble = isTemporary, isInvalidCredentials = false }) => {
  const found = [isTemporaryFailure(error), isServerTrouble(error), isInvalidCredentialsFailure(error)];
  expect(found).toEqual([isTemporary, isTrouble, isInvalidCredentials]);
});

// An id counts only as a property of an object, so the bare string 'ID_401_ERROR' is refused as
// well.
test.each([undefined, null, 'ID_401_ERROR', 401, {}, new Error('x')])('%s is no error of a request', (value) => {
  expect([has401Error(value), hasNotSupportedError(value), hasFailServerError(value)]).toEqual([false, false, false]);
});
