/*
 * Checks that wrapping and unwrapping an answer undo each other, with a JSON round trip playing
 * the bridge. Cancellations must still be recognised afterwards, while other failures and values
 * come through unchanged.
 */
import { createCancelError, isCancelError } from '@pelora/async';
import { expect, test } from 'vitest';

import { unwrapIpcResponse, wrapIpcResponse } from './cancelEnvelope';

/** What is left of a value after its way across the bridge. */
const cross = async <T>(sent: Promise<T>) => JSON.parse(JSON.stringify(await sent)) as T;

test('a cancellation is still one on the other side of the bridge', async () => {
  // Only { isCanceled: true } makes the trip, so the error seen here is a new one.
  const refused = unwrapIpcResponse(cross(wrapIpcResponse(Promise.reject(createCancelError('probe')))));
  await expect(refused).rejects.toSatisfy(isCancelError);
});

test('a failure and a value pass as they are', async () => {
  // Goes without cross: a failure stays a rejection, so there is no envelope to turn into JSON.
  await expect(unwrapIpcResponse(wrapIpcResponse(Promise.reject(new Error('no answer'))))).rejects.toThrow('no answer');
  await expect(unwrapIpcResponse(cross(wrapIpcResponse(Promise.resolve({ secret: 's' }))))).resolves.toEqual({
    secret: 's',
  });
});
