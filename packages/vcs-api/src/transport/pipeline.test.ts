/*
 * Checks how a pipeline hands results from step to step and how its runs end: by success, by an
 * abort, through a newer run or through a step that throws. The steps are hand-made requests that
 * settle at once, never, or when the test says so, which fixes the moment at which an abort or a
 * second run arrives.
 */
import { type AbortableRequest, isCancelError } from '@pelora/async';
import { deferred } from '@pelora/utils';
import { expect, test, vi } from 'vitest';

import { AbortablePipeline, PipelineBuilder } from './pipeline';

const done = <T>(value: T): AbortableRequest<T> => ({ promise: Promise.resolve(value), abort() {} });

/**
 * The promise never settles, so a run waiting on it ends only by cancellation.
 */
function createPending() {
  const abort = vi.fn<() => void>();
  const request: AbortableRequest<number> = { promise: new Promise(() => {}), abort };
  return { request, abort };
}

test('hands each result on, and leaves the builder before it as it was', async () => {
  const first = new PipelineBuilder().pipe(() => done(1));
  const second = first.pipe((value) => done(value + 1)).pipe((value) => done(`${value}`));
  expect([await first.run(), await second.run()]).toEqual([1, '2']);
});

test('an abort ends the step under way and begins no other', async () => {
  const { request, abort } = createPending();
  const started = deferred();
  const third = vi.fn(() => done(3));
  const pipeline = new PipelineBuilder()
    .pipe(() => done(1))
    .pipe(() => {
      started.resolve();
      return request;
    })
    .pipe(third);
  const run = pipeline.run().catch((error: unknown) => error);
  // The second step begins only after the first one's promise has settled; an abort before that
  // would leave the mock uncalled.
  await started.promise;
  pipeline.abort();
  expect(await run).toMatchObject({ id: 'ERROR_CANCELED', moduleName: 'AbortablePipeline' });
  expect([abort.mock.calls.length, third.mock.calls.length]).toEqual([1, 0]);
});

test('a second run ends the first', async () => {
  const requests = [createPending().request, done(2)];
  const pipeline = new PipelineBuilder().pipe(() => requests.shift() ?? done(3));
  const first = pipeline.run().catch((error: unknown) => error);
  expect(await pipeline.run()).toBe(2);
  expect(isCancelError(await first)).toBe(true);
});

test('a run that another took the place of begins no further step', async () => {
  const [slow, second] = [deferred<number>(), vi.fn((value: number) => done(value))];
  // This abort does nothing, so the replaced run still receives its 1; the comparison of `#run`
  // after the await is what keeps that 1 from the second step.
  const requests = [{ promise: slow.promise, abort() {} }, done(2)];
  const pipeline = new AbortablePipeline<number>([() => requests.shift() ?? done(3), second]);
  const first = pipeline.run().catch((error: unknown) => error);
  const next = pipeline.run();
  slow.resolve(1);
  expect([isCancelError(await first), await next]).toEqual([true, 2]);
  expect(second.mock.calls).toEqual([[2]]);
});

test("a step's failure is the failure of the run", async () => {
  const pipeline = new PipelineBuilder().pipe((): AbortableRequest<number> => {
    // Thrown inside the async `#runSteps`, so it reaches the caller as a rejection.
    throw new Error('No step');
  });
  await expect(pipeline.run()).rejects.toThrow('No step');
});
