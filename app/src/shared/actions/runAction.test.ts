/*
 * Drives the promise runners with small hand-made actions and checks how each promise settles.
 * `createAction` builds an action whose behaviour fires the callbacks it is handed, and the tables
 * pair runners with the words they refuse with, so one test body covers them all. Later tests
 * abort runs by hand or by signal, and the last one sends a subclass of `ServerActionBase` through
 * `executeAction` to see what the user is shown.
 */
import { createCancelError, isCancelError } from '@pelora/async';
import type { Callbacks } from '@pelora/framework';
import { describe, expect, test, vi } from 'vitest';

import {
  executeAction,
  runCallAction,
  runCallMediaCommand,
  runConnectionCommand,
  runOperationAsRequest,
} from './runAction';
import { ServerActionBase, type ServerActionContext } from './ServerActionBase';

type Behaviour = (callbacks: Callbacks<string>) => void;

/**
 * By default nothing is reported, so a run stays pending until an abort or a signal settles it.
 * `executeOperation` goes through `execute`, so one spy sees both ways of starting.
 */
function createAction(behave: Behaviour = () => {}) {
  const cancel = vi.fn();
  const execute = vi.fn((_: undefined, callbacks: Callbacks<string> = {}) => behave(callbacks));
  const executeOperation = (parameters: undefined, callbacks?: Callbacks<string>) => {
    execute(parameters, callbacks);
    return cancel;
  };
  return { execute, executeOperation, cancel };
}
type Action = ReturnType<typeof createAction>;

/**
 * Hands the rejection back as a value, so that several checks can look at the same error.
 */
const failureOf = (promise: Promise<unknown>) => promise.catch((error: unknown) => error);

/**
 * Kept apart from the other runners because these two turn every failure into an `Error`.
 */
const COMMANDS: [name: string, run: (action: Action) => Promise<string>][] = [
  ['Connection command', (action) => runConnectionCommand(action, undefined).promise],
  ['Call media command', (action) => runCallMediaCommand(action, undefined)],
];
const RUNNERS: [refusal: string, run: (action: Action) => Promise<string>][] = [
  ['Action is not available', (action) => executeAction(action, undefined)],
  ['Call action is not available', runCallAction],
  ['CONCURRENT_ACTION_NOT_ALLOWED', (action) => runOperationAsRequest(action, undefined).promise],
  ...COMMANDS.map(([name, run]): (typeof COMMANDS)[number] => [`${name} validation failed`, run]),
];

test.each(RUNNERS)('every outcome settles the run that is refused with "%s"', async (refusal, run) => {
  const error = new Error('busy');
  // The callback fires while `execute` is still running, before the runner has returned its
  // promise.
  await expect(run(createAction(({ onSuccess }) => onSuccess?.('done')))).resolves.toBe('done');
  await expect(run(createAction(({ onError }) => onError?.(error)))).rejects.toBe(error);
  await expect(run(createAction(({ onValidationError }) => onValidationError?.()))).rejects.toThrow(refusal);
  await expect(run(createAction(({ onCanceled }) => onCanceled?.('newer run')))).rejects.toSatisfy(isCancelError);
  // A throw out of `execute` has to reject just as a reported error does.
  const throwing = createAction(() => {
    throw error;
  });
  await expect(run(throwing)).rejects.toBe(error);
});

test.each(COMMANDS)('a %s always fails with an error, and a cancellation stays one', async (name, run) => {
  const failWith = (failure: unknown) => failureOf(run(createAction(({ onError }) => onError?.(failure))));
  // A bare text is no `Error`, so it gets wrapped: '486' ends up as the cause of "Call media
  // command failed".
  expect(await failWith('486')).toMatchObject({ message: `${name} failed`, cause: '486' });
  // Both arrive through `onError`, not `onCanceled`. The second is recognised by its name alone,
  // yet must leave with the same id.
  for (const cause of [createCancelError('call'), new DOMException('gone', 'AbortError')]) {
    const error = await failWith(cause);
    expect(error).toBeInstanceOf(Error);
    expect(error).toMatchObject({ id: 'ERROR_CANCELED', cause });
  }
});

describe('aborting a connection command', () => {
  test('cancels the action once, whatever the action then reports', async () => {
    // Here `cancel` reports an error while the abort is still under way. The run already counts as
    // over, so 'torn' is dropped and the cancel error wins.
    const action = createAction(({ onError }) => action.cancel.mockImplementation(() => onError?.(new Error('torn'))));
    const { promise, abort } = runConnectionCommand(action, undefined);
    abort();
    abort();
    await expect(promise).rejects.toMatchObject({ id: 'ERROR_CANCELED', moduleName: 'Connection command' });
    expect(action.cancel).toHaveBeenCalledOnce();
  });

  test('tells when the action could not be cancelled', async () => {
    const action = createAction();
    // The cancel error is reported only after `cancel` returns, so a throw takes its place.
    action.cancel.mockImplementation(() => {
      throw new Error('stuck');
    });
    const { promise, abort } = runConnectionCommand(action, undefined);
    abort();
    await expect(promise).rejects.toThrow('stuck');
  });

  test('leaves a later run of the action alone once it has ended', () => {
    const action = createAction(({ onSuccess }) => onSuccess?.('done'));
    // Success was reported during `execute`, so this abort finds the run over.
    runConnectionCommand(action, undefined).abort();
    expect(action.cancel).not.toHaveBeenCalled();
  });
});

test('a signal releases whoever waits for a media command, and an aborted one starts nothing', async () => {
  const action = createAction();
  const controller = new AbortController();
  const running = runCallMediaCommand(action, undefined, controller.signal);
  controller.abort();
  await expect(running).rejects.toSatisfy(isCancelError);
  // The signal is aborted before the start, so the promise rejects without reaching `execute`, and
  // the count below stays at one.
  await expect(runCallMediaCommand(action, undefined, controller.signal)).rejects.toSatisfy(isCancelError);
  expect(action.execute).toHaveBeenCalledOnce();
  expect(action.cancel).not.toHaveBeenCalled();
});

// The failure text is both what the request rejects with and what the two checks of `serverApi`
// compare. Whatever is shown, the caller still gets the same failure.
test.each([
  ['aborted', []],
  ['unauthorized', ['sign in']],
  ['broken', ['failed']],
])('a server action that is %s shows %j', async (failure, expected) => {
  class Failing extends ServerActionBase<ServerActionContext> {
    protected run() {
      return { promise: Promise.reject(failure), abort() {} };
    }
  }
  const shown: string[] = [];
  const action = new Failing({
    dependencies: {
      serverApi: {
        hasAbortedError: (error) => error === 'aborted',
        hasUnauthorizedError: (error) => error === 'unauthorized',
      },
      coreApi: {
        showErrorAction: () => shown.push('failed'),
        showErrorActionUnauthorized: () => shown.push('sign in'),
      },
    },
  });
  await expect(executeAction(action, undefined)).rejects.toBe(failure);
  expect(shown).toEqual(expected);
});
