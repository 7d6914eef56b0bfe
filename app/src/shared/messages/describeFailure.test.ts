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
const DEADLOCK = {
  code: 'generic.httpKernelException',
  message:
    'SQLSTATE[40001]: Serialization failure: 1213 Deadlock found when trying to get lock; try restarting transaction',
};

test.each<[title: string, error: unknown, failure: unknown, refusal?: unknown]>([
  ['a lost network', createNetworkError(), { id: 'requestNotSent' }],
  ['a timeout', createTimeoutError(), { id: 'requestTimedOut' }],
  ['a refusal without a word', answer(422, { message: '' }), { id: 'requestRefused' }],
  ['a refusal with a reason', answer(500, { message: REASON }), { id: 'requestFailed' }, REASON],
  ['a refusal with a description', answer(403, { description: REASON }), { id: 'requestForbidden' }, REASON],
  ["a database's trouble", answer(500, DEADLOCK), { id: 'requestFailed' }],
  ['a gateway that finds no server', answer(502), { id: 'requestFailed' }],
  ['any other error', new Error(REASON), REASON],
])('%s', (_, error, failure, refusal = failure) => {
  expect([describeFailure(error), describeRefusal(error)]).toEqual([failure, refusal]);
});
