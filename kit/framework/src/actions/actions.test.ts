/*
 * Exercises the action base classes through small subclasses whose requests the tests settle or
 * abort by hand. Callbacks write into one shared log, and comparing the whole log checks the order
 * of the reports as well as the absence of extra ones. Asynchronous runs report in promise
 * continuations, so a test awaits `settle` before it looks at their outcome; what is asserted
 * without it must have happened within the call itself.
 */
import { createAbortableRequest, createCancelError, isCancelError, type AbortableRequest } from '@pelora/async';
import { deferred, type Deferred } from '@pelora/utils';
import { expect, test, vi } from 'vitest';

import type { Callbacks } from '../contracts';
import { ActionProgressModel } from '../models/ActionProgressModel';
import { AsyncExecutableAction } from './AsyncExecutableAction';
import { OperationExecutableAction } from './OperationExecutableAction';
import { SequentialActionsRunner } from './SequentialActionsRunner';
import { ServerRequestAction } from './ServerRequestAction';
import { SingleFlightExecutableAction, type FinishRecord } from './SingleFlightExecutableAction';
import { SyncExecutableAction } from './SyncExecutableAction';

/** Lets every promise continuation that is due run. */
const settle = () => new Promise<void>((resolve) => void setImmediate(resolve));

/** Callbacks that write down who was told what. */
function logCallbacks(log: unknown[], name: string): Callbacks<string> {
  return {
    onSuccess: (value) => log.push(`${name} success ${value}`),
    onError: (error) => log.push(`${name} error ${String(error)}`),
    onFinally: () => log.push(`${name} finally`),
    onValidationError: () => log.push(`${name} refused`),
    onCanceled: (error) => log.push(`${name} canceled ${isCancelError(error)}`),
  };
}

class Download extends SingleFlightExecutableAction<object, string, string> {
  readonly runs: Deferred<string>[] = [];
  readonly finished: unknown[] = [];
  isAllowed = true;

  protected override initValidator() {
    // The hook runs in the base constructor, before `isAllowed` has its value, so the validator
    // reads the field only when it is asked.
    this.validator = { isValid: () => this.isAllowed };
  }
  protected run(): AbortableRequest<string> {
    const run = deferred<string>();
    // Kept in starting order: `runs[0]` belongs to the first run that really started, and refused
    // calls add nothing.
    this.runs.push(run);
    return { promise: run.promise, abort: () => run.reject(createCancelError()) };
  }
  protected override handleFinallyAction({ params, outcome, isCurrent }: FinishRecord<string, string>) {
    this.finished.push([params, outcome, isCurrent]);
  }
}

test('a single-flight action tells the older caller at once and drops the older result', async () => {
  const log: unknown[] = [];
  const action = new Download({});
  action.execute('a', logCallbacks(log, 'a'));
  action.execute('b', logCallbacks(log, 'b'));
  // No `settle` before this: the older caller is told within the second `execute`.
  expect(log).toEqual(['a canceled true']);

  action.isAllowed = false;
  action.execute('c', logCallbacks(log, 'c')); // a refusal leaves the pending run alone
  // The older request succeeds first, yet its caller hears nothing more. The result shows up only
  // in `finished`, with `isCurrent` false.
  action.runs[0]!.resolve('late');
  action.runs[1]!.resolve('new');
  await settle();
  expect(log).toEqual(['a canceled true', 'c refused', 'b success new', 'b finally']);
  expect(action.finished).toEqual([
    ['a', 'success', false],
    ['b', 'success', true],
  ]);
});

test('a cancelled single-flight run is aborted and reported once, and its request may cancel itself', async () => {
  const log: unknown[] = [];
  const action = new Download({});
  action.execute('a', logCallbacks(log, 'a'));
  // Cancelling tells the caller and rejects the request. When that rejection arrives the run is no
  // longer current, so `onCanceled` isn't called a second time.
  action.cancel();
  await settle();
  action.execute('b', logCallbacks(log, 'b'));
  // Here nobody calls `cancel`: the request rejects with a cancel error while its run is still
  // current, so `follow` itself makes the report, and without `onFinally`.
  action.runs[1]!.reject(createCancelError());
  await settle();
  expect(log).toEqual(['a canceled true', 'b canceled true']);
  expect(action.finished).toEqual([
    ['a', 'cancelled', false],
    ['b', 'cancelled', true],
  ]);
});

test('a caller that executes again from its onCanceled wins over the run that dropped it', () => {
  const log: unknown[] = [];
  const action = new Download({});
  // Executing 'b' drops 'a', whose `onCanceled` starts 'again' before 'b' has made its request.
  // Back in `execute`, 'b' is no longer current, so it is told that it was cancelled and never
  // reaches `run`. That leaves two runs: 'a' and 'again'.
  action.execute('a', { onCanceled: () => action.execute('again', logCallbacks(log, 'again')) });
  action.execute('b', logCallbacks(log, 'b'));
  expect(log).toEqual(['b canceled true']);
  expect(action.runs).toHaveLength(2);
});

test.each(['asynchronous', 'synchronous'])(
  'an onSuccess that throws counts as a failure of the %s run',
  async (kind) => {
    class Greet extends AsyncExecutableAction<object, void, string> {
      protected run = AsyncExecutableAction.resolveAsyncAction(() => 'hello');
    }
    class GreetNow extends SyncExecutableAction<object, void, string> {
      protected run() {
        return 'hello';
      }
    }
    const log: unknown[] = [];
    const action = kind === 'asynchronous' ? new Greet({}) : new GreetNow({});
    action.execute(undefined, {
      ...logCallbacks(log, 'a'),
      // Stands after the spread to replace the logging `onSuccess`, which is why the log holds a
      // bare 'hello'.
      onSuccess: (value) => {
        log.push(value);
        throw new Error('broken caller');
      },
    });
    await settle();
    expect(log).toEqual(['hello', 'a error Error: broken caller', 'a finally']);
  },
);

function createRequestAction(request: (id: string) => AbortableRequest<string>) {
  // A real model rather than a mock, because the validator has to see the mark that the action
  // sets.
  const instance = ActionProgressModel.create({});
  const coreApi = { hideAllNotifications: vi.fn(), showErrorAction: vi.fn() };
  const serverApi = { request, hasAbortedError: isCancelError };
  return { instance, coreApi, action: new ServerRequestAction({ instance, dependencies: { serverApi, coreApi } }) };
}

test('a server request runs alone, and an aborted one shows nothing', async () => {
  // The inner promise never settles, as a value returned from its executor is ignored. Only an
  // abort can end this request.
  const request = vi.fn((id: string) => createAbortableRequest(() => new Promise<string>(() => id)));
  const { instance, coreApi, action } = createRequestAction(request);
  const log: unknown[] = [];
  action.execute('7');
  action.execute('8', logCallbacks(log, 'second'));
  // The second call is refused before a request is made, so the server operation has seen '7'
  // alone.
  expect([instance.isActionInProgress, request.mock.calls, log]).toEqual([true, [['7']], ['second refused']]);

  action.cancel();
  await settle();
  expect(instance.isActionInProgress).toBe(false);
  expect(coreApi.showErrorAction).not.toHaveBeenCalled();
});

test('a server request that fails before it starts can be made again', () => {
  const { instance, action } = createRequestAction(() => {
    throw new Error('no address');
  });
  // The error comes straight out of `execute`, so no `settle` is needed.
  expect(() => action.execute('7')).toThrow('no address');
  expect([instance.isActionInProgress, action.canExecute('7')]).toEqual([false, true]);
});

test('operations of one action run side by side and are cancelled one by one', async () => {
  class Check extends OperationExecutableAction<object, { host: string }, string> {
    protected runOperation(parameters: { host: string }) {
      // Sends back what it was given, so an operation id left in the parameters would show in the
      // log.
      return createAbortableRequest(async () => JSON.stringify(parameters));
    }
  }
  const log: unknown[] = [];
  const action = new Check({});
  const cancelFirst = action.executeOperation({ host: 'a' }, logCallbacks(log, 'a'));
  action.executeOperation({ host: 'b' }, logCallbacks(log, 'b'));
  // Called before any continuation has run, while the first run can still be found by its id.
  cancelFirst();
  await settle();
  // An aborted operation reports through `onError`, not `onCanceled`; its cancel error is an
  // object that prints as '[object Object]'. The run for 'b' goes on untouched.
  expect(log).toEqual(['a error [object Object]', 'a finally', 'b success {"host":"b"}', 'b finally']);
});

test('actions in a sequence wait for each other; refused ones are skipped and a failure ends it', async () => {
  const log: string[] = [];
  class Step extends AsyncExecutableAction<object, string> {
    protected override initValidator() {
      // A refused step counts as done for the sequence, so 'b' still follows 'refused'.
      this.validator = { isValid: (name: string) => name !== 'refused' };
    }
    protected run = AsyncExecutableAction.resolveAsyncAction(async (name: string) => {
      // Written when a step starts, so a step that must not run would be noticed by its name.
      log.push(name);
      if (name === 'failing') throw new Error(name);
    });
  }
  const runSteps = (...names: string[]) =>
    new SequentialActionsRunner(names.map((params) => ({ action: new Step({}), params }))).run();

  await runSteps('a', 'refused', 'b').promise;
  await expect(runSteps('failing', 'never').promise).rejects.toThrow('failing');
  const aborted = runSteps('c', 'never');
  aborted.abort(); // the first step can't be stopped
  // The sequence looks at its abort mark before each step: 'c' has already started, and 'never' is
  // stopped there with a cancel error.
  await expect(aborted.promise).rejects.toSatisfy(isCancelError);
  expect(log).toEqual(['a', 'b', 'failing', 'c']);
});
