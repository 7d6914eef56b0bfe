import type { Callbacks } from '@pelora/framework';
import { expect, test, vi } from 'vitest';

import { createRecordingApplication } from '../fakes';

/** An action that ends as the test wants it to. */
function createAction() {
  let callbacks: Callbacks<string> = {};
  // Keeps the callbacks of the latest `execute`. Until the first one `end()` gives an empty
  // object, on which the optional calls do nothing.
  const execute = vi.fn<(parameters: number, callbacks?: Callbacks<string>) => void>((_parameters, given = {}) => {
    callbacks = given;
  });
  return { execute, canExecute: () => true, cancel: () => {}, end: () => callbacks };
}
const canceled = expect.objectContaining({ id: 'ERROR_CANCELED', message: 'Application SDK operation canceled' });

test('a command runs only while the application runs', async () => {
  const { sdk } = createRecordingApplication();
  const action = createAction();
  await expect(sdk.commands.run(action, 1)).rejects.toThrow('Application SDK is not running');
  expect(action.execute).not.toHaveBeenCalled();
  await sdk.start();
  const result = sdk.commands.run(action, 2);
  action.end().onSuccess?.('done');
  // The first ending counts: after `done`, this late error must not change the result.
  action.end().onError?.(new Error('Too late'));
  expect(await result).toBe('done');
  const { prepared } = sdk.lifecycle.suspend();
  // Checked before `prepared` is awaited, because commands have to be refused from the moment
  // `suspend` is called.
  await expect(sdk.commands.run(action, 3)).rejects.toThrow('Application SDK is not running');
  await prepared;
});

test.each<[string, (callbacks: Callbacks<string>) => void, unknown]>([
  ['an error', ({ onError }) => onError?.(new TypeError('No')), new TypeError('No')],
  ['a plain text', ({ onError }) => onError?.('No'), new Error('Application SDK command failed', { cause: 'No' })],
  ['a cancel record', ({ onError }) => onError?.({ id: 'ERROR_CANCELED' }), canceled],
  ['its own cancellation', ({ onCanceled }) => onCanceled?.(undefined), canceled],
  ['a refusal', ({ onValidationError }) => onValidationError?.(), new Error('CONCURRENT_ACTION_NOT_ALLOWED')],
])('an action that ends with %s', async (_name, end, error) => {
  const { sdk } = createRecordingApplication();
  await sdk.start();
  const action = createAction();
  const result = sdk.commands.run(action, 1);
  // Works only because `run` has called `execute` by now. Otherwise `end` would get no callbacks
  // and `result` would never settle.
  end(action.end());
  await expect(result).rejects.toEqual(error);
});

test('an operation is cancelled with the application, and a failure to cancel it is told', async () => {
  const { sdk } = createRecordingApplication();
  await sdk.start();
  const cancel = vi.fn<() => void>().mockImplementation(() => {
    throw new Error('Stuck');
  });
  const { promise } = sdk.commands.execute({ executeOperation: () => cancel }, undefined);
  const shutdown = sdk.shutdown();
  // The caller sees the plain cancellation. What `cancel` threw goes into the shutdown report
  // instead.
  await expect(promise).rejects.toEqual(canceled);
  expect((await shutdown).errors).toEqual([new Error('Stuck')]);
});

test('an operation given up while it starts is cancelled as soon as that is possible', async () => {
  const { sdk } = createRecordingApplication();
  await sdk.start();
  const cancel = vi.fn<() => void>();
  const executeOperation = () => {
    // Ends the application before `cancel` has been returned, so the shutdown can't call it yet
    // and it has to be called afterwards.
    void sdk.shutdown();
    return cancel;
  };
  await expect(sdk.commands.execute({ executeOperation }, undefined).promise).rejects.toEqual(canceled);
  expect(cancel).toHaveBeenCalledOnce();
});

test('a request signal carries requests until the application pauses', async () => {
  const { sdk } = createRecordingApplication();
  await sdk.start();
  const signal = sdk.services.createRequestSignal<string>();
  const handler = vi.fn<(request: string) => void>();
  const off = signal.onOfferRequest(handler);
  expect(signal.onOfferRequest(handler)).toBe(off);
  signal.offerRequest('call Ann');
  off();
  signal.offerRequest('call Bo');
  // Listening again shows two things: `call Bo`, offered while nobody listened, isn't delivered
  // later, and `call Cy` is lost to the suspension and not to a missing handler.
  signal.onOfferRequest(handler);
  await sdk.lifecycle.suspend().prepared;
  signal.offerRequest('call Cy');
  expect(handler.mock.calls).toEqual([['call Ann']]);
  expect(() => signal.onOfferRequest(handler)).toThrow('Application request signal is disposed');
});
