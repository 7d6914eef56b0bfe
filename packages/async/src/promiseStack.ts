import { runSequentially } from './runSequentially';

/** `isActual`: no newer task was registered when this one started. */
export type StackedTask<Result> = (context: { isActual: boolean }) => Promise<Result>;

export type PromiseStackOptions = {
  /** A caller whose task was followed by a newer one gets its last result, an error value included, and no rejection. */
  noRejectIsNotActual?: boolean;
  /** A task that is no longer the newest when its turn comes is skipped. */
  noRunIsNotActual?: boolean;
};

export type PromiseStack<Result> = {
  /** Runs what is registered and has not run yet, and gives the outcome of the newest task. */
  (): Promise<Result>;
  add(task: StackedTask<Result>): PromiseStack<Result>;
  run<Own extends Result>(task: StackedTask<Own>): Promise<Own>;
  /** Forgets every task: those not started never run, and whoever waits learns that its task is not actual. */
  stop(): void;
};

const NOT_ACTUAL_ERROR = new Error('Promise is not actual');

/** The error of a caller whose task was superseded or dropped. Like a cancellation, it is nothing to report. */
export function isNotActualError(error: unknown): boolean {
  return error === NOT_ACTUAL_ERROR;
}

type Entry<Result> = { start(): Promise<Result>; isSettled: boolean };

/** What `stop` ends as a whole, so that a later `run` can't wake the tasks of a stopped pass. */
type Generation<Result> = { entries: Entry<Result>[]; isStopped: boolean };

/**
 * Runs tasks that must not overlap: each starts when the ones before it have settled, and only the newest task's
 * outcome counts. A task whose predecessors have all settled starts within the call of `run`.
 */
export function stackPromises<Result = unknown>(options: PromiseStackOptions = {}): PromiseStack<Result> {
  let current: Generation<Result> = { entries: [], isStopped: false };

  function createEntry(task: StackedTask<Result>, generation: Generation<Result>): Entry<Result> {
    let promise: Promise<Result> | undefined;
    const entry: Entry<Result> = {
      isSettled: false,
      start() {
        if (promise) return promise;
        // Known before the task begins: a task that registers another one at once meets itself as running.
        let settle!: (outcome: Promise<Result>) => void;
        promise = new Promise<Result>((resolve) => {
          settle = resolve;
        });
        settle(begin());
        return promise;
      },
    };
    async function begin() {
      const isActual = generation.entries.at(-1) === entry;
      try {
        // A skipped task has no caller left that could see its missing value.
        if (!isActual && options.noRunIsNotActual) return undefined as Result;
        return await task({ isActual });
      } finally {
        entry.isSettled = true;
      }
    }
    return entry;
  }

  async function pass(): Promise<Result> {
    const generation = current;
    const entries = [...generation.entries];
    const newest = entries.at(-1);
    if (!newest) throw new Error('Stack is empty');
    const { results, isError } = await runSequentially(
      entries.map((entry) => entry.start),
      () => !generation.isStopped,
    );
    const last = results.at(-1);
    const isActual = current.entries.at(-1) === newest;
    if (!isActual && !options.noRejectIsNotActual) throw NOT_ACTUAL_ERROR;
    if (isActual && isError) throw last;
    return last as Result;
  }

  function add(task: StackedTask<Result>) {
    if (typeof task !== 'function') throw new Error('stackPromises only works with functions that returns a Promise');
    // Settled tasks have told their callers; kept, they would pile up and delay the start of this one.
    current.entries = current.entries.filter((entry) => !entry.isSettled);
    current.entries.push(createEntry(task, current));
    return stack;
  }

  const stack: PromiseStack<Result> = Object.assign(pass, {
    add,
    run: <Own extends Result>(task: StackedTask<Own>) => add(task)() as Promise<Own>,
    stop() {
      current.isStopped = true;
      current = { entries: [], isStopped: false };
    },
  });
  return stack;
}
