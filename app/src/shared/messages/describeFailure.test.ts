/*
 * Gives each error to both functions and compares the two answers side by side. A row without a
 * fourth value expects `describeRefusal` to say the same as `describeFailure`; a row with one
 * expects the server's own reason there.
 */
import {
  createErrorByStatus,
  createNetworkError,
  createTimeoutError,
  type RequestErrorFields,
} from '@pelora/fetch-json';
import { expect, test } from 'vitest';

import { describeFailure, describeRefusal } from './describeFailure';

const answer = (status: number, json?: RequestErrorFields['json']) => createErrorByStatus(status, { status, json });
const REASON = 'This number is taken';

test.each<[title: string, error: unknown, failure: unknown, refusal?: unknown]>([
  ['a lost network', createNetworkError(), { id: 'requestNotSent' }],
  ['a timeout', createTimeoutError(), { id: 'requestTimedOut' }],
  ['a refusal without a word', answer(422, { message: '' }), { id: 'requestRefused' }],
  ['a refusal with a reason', answer(500, { message: REASON }), { id: 'requestFailed' }, REASON],
  ['a refusal with a description', answer(403, { description: REASON }), { id: 'requestForbidden' }, REASON],
  ["a database's trouble", answer(500, { message: 'SQLSTATE[HY000] [2002] Refused' }), { id: 'requestFailed' }],
  ["a framework's stock reason", answer(503, { message: 'Service Unavailable' }), { id: 'serverUnavailable' }],
  ['a gateway that finds no server', answer(502), { id: 'requestFailed' }],
  ['any other error', new Error(REASON), REASON],
])('%s', (_, error, failure, refusal = failure) => {
  // A 500 whose message is `REASON` gives the `requestFailed` text and then the reason, while one
  // whose message starts with SQLSTATE gives `requestFailed` twice.
  expect([describeFailure(error), describeRefusal(error)]).toEqual([failure, refusal]);
});
