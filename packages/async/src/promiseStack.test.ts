/*
 * Checks the order in which stacked tasks start and what their callers are told, by default and
 * with either option. `createStack` leaves the end of a task to the test: `run` registers a named
 * one, `started` logs its beginning, and `end` settles it. `outcome` turns a rejection into text,
 * so that superseded and failed callers can be compared in one list.
 */
import { expect, test } from 'vitest';

import { isNotActualError, stackPromises, type PromiseStackOptions } from './promiseStack';

/** A stack whose tasks tell when they start and end when the test says so. */
function createStack(options?: PromiseStackOptions) {
  const stack = stackPromises<string>(options);
  const started: string[] = [];
  const ends = new Map<string, { resolve(result: string): void; reject(error: Error): void }>();
  const run = (name: string) =>
    stack.run(({ isActual }) => {
      started.push(isActual ? name : `${name} (old)`);
      return new Promise<string>((resolve, reject) => {
        ends.set(name, { resolve, reject });
      });
    });
  /** Ends a running task and lets the stack go on. */
  const end = async (name: string, error?: Error) => {
    // A task that has not started has no entry here, and ending it would silently do nothing.
    if (error) ends.get(name)?.reject(error);
    else ends.get(name)?.resolve(`${name} done`);
    // `setImmediate` fires after the pending promise callbacks, so the next task has started by
    // the time this returns.
    await new Promise((resolve) => {
      setImmediate(resolve);
    });
  };
  /** How a caller's wait ended. */
  const outcome = (caller: Promise<unknown>) =>
    caller.catch((error: Error) => (isNotActualError(error) ? 'not actual' : error.message));
  return { stack, started, run, end, outcome };
}

test('tasks run one after another, and only the newest caller gets its outcome', async () => {
  const { started, run, end, outcome } = createStack();
  const first = outcome(run('A'));
  const second = outcome(run('B'));
  const third = outcome(run('C'));
  expect(started).toEqual(['A']);
  await end('A', new Error('A failed'));
  await end('B');
  // B was waiting when C was registered, so it starts with `isActual` false, but it still runs.
  expect(started).toEqual(['A', 'B (old)', 'C']);
  await end('C', new Error('C failed'));
  expect(await Promise.all([first, second, third])).toEqual(['not actual', 'not actual', 'C failed']);
});

test('with noRunIsNotActual only the newest of the waiting tasks runs', async () => {
  const { started, run, end, outcome } = createStack({ noRunIsNotActual: true });
  const callers = ['A', 'B', 'C'].map((name) => outcome(run(name)));
  await end('A');
  // B was skipped when its turn came, so C is already running here and can be ended.
  await end('C');
  expect(started).toEqual(['A', 'C']);
  expect(await Promise.all(callers)).toEqual(['not actual', 'not actual', 'C done']);

  // The stack is idle: a task starts within the call, so that a newer one can't skip it.
  void outcome(run('D'));
  void outcome(run('E'));
  expect(started).toEqual(['A', 'C', 'D']);
});

test('with noRejectIsNotActual a superseded caller gets its own result, even a failure', async () => {
  const { run, end } = createStack({ noRejectIsNotActual: true });
  const callers = [run('A'), run('B'), run('C')];
  const failure = new Error('B failed');
  await end('A');
  await end('B', failure);
  await end('C');
  // B's failure arrives as a plain value, so `Promise.all` doesn't reject.
  expect(await Promise.all(callers)).toEqual(['A done', failure, 'C done']);
});

test('a stopped stack drops what waits, and a new run does not wake it', async () => {
  const { stack, started, run, end, outcome } = createStack();
  const callers = [outcome(run('A')), outcome(run('B'))];
  stack.stop();
  await expect(stack()).rejects.toThrow('Stack is empty');
  // The new tasks don't queue behind A, which is still running: C starts within its call, and D
  // waits for C.
  const next = [outcome(run('C')), outcome(run('D'))];
  await end('A');
  await end('C');
  await end('D');
  expect(started).toEqual(['A', 'C', 'D']);
  expect(await Promise.all([...callers, ...next])).toEqual(['not actual', 'not actual', 'not actual', 'D done']);
});

test('a task that registers the next one while it starts runs once', async () => {
  const stack = stackPromises<string>();
  const started: string[] = [];
  let next: Promise<string> | undefined;
  const first = stack.run(async () => {
    started.push('A');
    // This inner pass also begins with A and gets its pending promise, which was stored before the
    // task began. Without that, A would start again from here.
    next ??= stack.run(async () => {
      started.push('B');
      return 'B done';
    });
    return 'A done';
  });
  await expect(first).rejects.toThrow('Promise is not actual');
  expect([await next, started]).toEqual(['B done', ['A', 'B']]);
});

test('a bare pass runs what was added, once, and gives the newest outcome again', async () => {
  const stack = stackPromises<number>();
  let runs = 0;
  stack.add(async () => (runs += 1)).add(async () => (runs += 1));
  // The tasks give 1 and 2, and the pass returns the newest, 2. Both stay registered, but the
  // second pass reuses their stored promises, so `runs` stays 2.
  expect([await stack(), await stack()]).toEqual([2, 2]);
  expect(() => stack.add('task' as never)).toThrow('stackPromises only works with functions that returns a Promise');
});
