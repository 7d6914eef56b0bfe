/*
 * Exercises the life of a `LegacyWriter`: start, writes under a permit, pause, retirement and
 * close. The writer runs on fake ports, where the test plays the other pages: it puts records into
 * the fence, publishes on the channel and competes for the writers' lock. The hooks note their
 * names in `steps`, so the order of capture, flush and resume can be compared with the moment at
 * which the lock becomes free for others.
 */
import { deferred } from '@pelora/utils';
import { expect, test, vi } from 'vitest';

import { createFakeStoragePorts } from './fakes';
import { DEFAULT_LEGACY_FENCE, type LegacyFence, type PendingTransition } from './legacyFence';
import { LEGACY_WRITERS_LOCK, LegacyWriter, type LegacyWriterOptions } from './LegacyWriter';
import type { WritePermit } from './LegacyWritePermit';

function createWriter(options: Partial<LegacyWriterOptions> = {}, ports = createFakeStoragePorts()) {
  const steps: string[] = [];
  const writer = new LegacyWriter(
    {
      resource: 'preferences',
      // `options` is spread after these hooks, so a test that replaces one no longer finds its
      // name in `steps`.
      captureAndFreeze: () => void steps.push('capture'),
      flushFrozen: () => void steps.push('flush'),
      resume: () => void steps.push('resume'),
      ...options,
    },
    ports,
  );
  return { writer, steps, ports };
}

/** Lets everything run that waits for nothing outside. */
const settle = () => new Promise((resolve) => setImmediate(resolve));
const codeOf = (code: string) => expect.objectContaining({ code }) as unknown;
/**
 * Without `failed` the transition counts as under way and blocks a start; with `failed: true` it
 * doesn't.
 */
const pending = (fields: Partial<PendingTransition> = {}): PendingTransition => ({
  id: 'move',
  resource: 'preferences',
  namespace: 'web',
  phase: 'quiescing',
  ...fields,
});
const movedFence: LegacyFence = {
  ...DEFAULT_LEGACY_FENCE,
  epoch: 2,
  owners: {
    ...DEFAULT_LEGACY_FENCE.owners,
    preferences: { kind: 'sdk', namespace: 'web', transitionId: 'move' },
  },
};

test('writes only between start and close, and never with an old permit', async () => {
  const { writer, steps, ports } = createWriter();
  const write = () => writer.runSync((permit) => permit);
  expect(write).toThrow('LEGACY_WRITER_NOT_ACTIVE');
  await writer.start();
  const permit = write();
  // The permit was carried out of its `runSync`, and its right ended when that call returned.
  expect(permit.assertActive).toThrow('LEGACY_PERMIT_CLOSED');
  // Starting and writing leave the fence without a record; the epoch of 1 in the state below
  // doesn't need one.
  expect(ports.fence.record).toBeUndefined();
  await writer.close();
  expect(write).toThrow('LEGACY_WRITER_NOT_ACTIVE');
  await expect(writer.start()).rejects.toEqual(codeOf('LEGACY_WRITER_CLOSED'));
  // Closing captures twice: at once, and again after waiting for the writes under way, since these
  // may have changed what is to be saved.
  expect(steps).toEqual(['resume', 'capture', 'capture', 'flush']);
  expect(writer.state).toMatchObject({ phase: 'closed', epoch: 1, hasLease: false });
});

test.each([
  ['a move is under way', { ...DEFAULT_LEGACY_FENCE, pending: pending() }, 'LEGACY_TRANSITION_PENDING', 'created'],
  ['the preferences have moved', movedFence, 'LEGACY_SOURCE_RETIRED', 'retired'],
  ['the fence is not understood', { ...DEFAULT_LEGACY_FENCE, formatVersion: 2 }, 'LEGACY_FENCE_INVALID', 'created'],
])('does not start when %s', async (_title, record, code, phase) => {
  const { writer, ports, steps } = createWriter();
  ports.fence.record = record as LegacyFence;
  await expect(writer.start()).rejects.toEqual(codeOf(code));
  expect(writer.state).toMatchObject({ phase, hasLease: false });
  // The fence is judged before `resume` is called, so a refused start has not set any store
  // watching.
  expect(steps).toEqual([]);
});

test('a failed move is no obstacle', async () => {
  const { writer, ports } = createWriter();
  ports.fence.record = { ...DEFAULT_LEGACY_FENCE, pending: pending({ failed: true }) };
  await writer.start();
  expect(writer.state.phase).toBe('running');
});

test('closing waits for the writes under way and saves, before others may write', async () => {
  const { writer, steps, ports } = createWriter();
  await writer.start();
  const [slow, forgotten] = [deferred(), deferred()];
  const written = writer.run(async ({ assertActive }) => {
    await slow.promise;
    assertActive();
    // Reached only if the permit still holds: closing has begun by now, but it doesn't take the
    // right from a write that started earlier.
    steps.push('slow write');
  });
  const writeLater = () => forgotten.promise.then(() => steps.push('forgotten write'));
  // The callback has already run when its promise is noticed, so the throw cannot call the work
  // back. Closing therefore has to wait for this promise too.
  expect(() => writer.runSync(writeLater)).toThrow('LEGACY_ASYNC_WRITE_REQUIRES_RUN');

  const closed = writer.close();
  // Asked for while the writer still holds its lease and not awaited here, so 'others' marks the
  // moment the lock is really given up.
  const others = ports.locks.acquire(LEGACY_WRITERS_LOCK, 'exclusive').promise.then(() => steps.push('others'));
  // New writes are refused as soon as `close` is called, not only when it has finished.
  expect(() => writer.runSync(() => steps.push('late'))).toThrow('LEGACY_WRITER_NOT_ACTIVE');
  await settle();
  slow.resolve();
  await written;
  await settle();
  // The slow write is done, yet the second capture is held back by the forgotten one.
  expect(steps).toEqual(['resume', 'capture', 'slow write']);
  forgotten.resolve();
  await Promise.all([closed, others]);
  expect(steps.slice(3)).toEqual(['forgotten write', 'capture', 'flush', 'others']);
});

test('closing ends a start that still waits', async () => {
  const { writer, ports, steps } = createWriter();
  const other = await ports.locks.acquire(LEGACY_WRITERS_LOCK, 'exclusive').promise;
  const started = writer.start();
  // The rejection is awaited before `close` is called, so it cannot go unhandled.
  await Promise.all([expect(started).rejects.toEqual(codeOf('LEGACY_WRITER_CLOSED')), writer.close()]);
  other?.release();
  // Would hang if the abandoned start had kept its place in the queue or taken the lock after all.
  expect(await ports.locks.acquire(LEGACY_WRITERS_LOCK, 'exclusive').promise).toBeDefined();
  expect(steps).toEqual([]);
});

test('a failed save at the end is told, and frees the way for others all the same', async () => {
  const full = new Error('The storage is full');
  const flushFrozen = vi.fn(() => Promise.reject(full));
  const { writer, ports } = createWriter({ flushFrozen });
  await writer.start();
  await expect(writer.close()).rejects.toBe(full);
  await expect(writer.close()).rejects.toBe(full);
  // The second `close` repeats the first error without another attempt to save, as the lease is
  // gone by then.
  expect(flushFrozen).toHaveBeenCalledTimes(1);
  expect(await ports.locks.acquire(LEGACY_WRITERS_LOCK, 'exclusive').promise).toBeDefined();
});

test('a writer that can neither save nor tell keeps others away until it could', async () => {
  let isFull = true;
  const flushFrozen = () => {
    if (isFull) throw new Error('The storage is full');
  };
  const { writer, ports } = createWriter({ flushFrozen });
  ports.fence.record = { ...DEFAULT_LEGACY_FENCE, pending: pending({ failed: true }) };
  await writer.start();
  // Set only after the start, which has to consult the fence itself.
  ports.fence.fail = () => Promise.reject(new Error('No database'));
  await expect(writer.close()).rejects.toThrow('Legacy writer cleanup failed');
  expect(writer.state.hasLease).toBe(true);
  isFull = false;
  // The fence still fails here: a save that succeeds is enough to give up the lease. Unlike after
  // a failure that could be told, this `close` tries to save again.
  await writer.close();
  expect(writer.state.hasLease).toBe(false);
});

test('a failed resume ends the start, and the next one may succeed', async () => {
  let isBroken = true;
  const { writer } = createWriter({
    resume() {
      if (isBroken) throw new Error('Broken store');
    },
  });
  await expect(writer.start()).rejects.toThrow('Broken store');
  // Back to 'created' and not 'closed', which is what allows the second start below.
  expect(writer.state).toMatchObject({ phase: 'created', hasLease: false });
  isBroken = false;
  await writer.start();
  expect(writer.state.phase).toBe('running');
});

test.each(['start', 'close'] as const)('a hook cannot %s its own writer', async (operation) => {
  // The hook drops whatever the call returns, and still the outer start is the one that rejects.
  const { writer } = createWriter({ resume: () => void writer[operation]() });
  await expect(writer.start()).rejects.toEqual(codeOf('LEGACY_REENTRANT_LIFECYCLE'));
});

/** The other page: announces a move, and waits until every writer has made room. */
async function startMove({ fence, channel, locks }: ReturnType<typeof createFakeStoragePorts>) {
  // The record has to be in place before the message, because the message carries no content and
  // the writer learns of the move from the fence.
  fence.record = { ...DEFAULT_LEGACY_FENCE, pending: pending() };
  channel.publish();
  const lock = await locks.acquire(LEGACY_WRITERS_LOCK, 'exclusive').promise;
  return (outcome: LegacyFence) => {
    // The outcome is recorded before the lock is released and the message sent, so a writer woken
    // by either finds the finished state.
    fence.record = outcome;
    lock?.release();
    channel.publish();
  };
}

test('makes room for a move, and retires when it is done', async () => {
  const { writer, ports, steps } = createWriter();
  await writer.start();
  const finishMove = await startMove(ports);
  // The exclusive lock was granted just before, so the save came first and the move reads complete
  // preferences.
  expect(steps).toEqual(['resume', 'capture', 'capture', 'flush']);
  await settle();
  expect(writer.state.phase).toBe('paused');
  finishMove(movedFence);
  await settle();
  expect(writer.state.phase).toBe('retired');
  await writer.close();
  // Still the four steps from before the move: a retired writer neither captures nor flushes on
  // `close`, as the preferences belong to another owner now.
  expect(steps).toHaveLength(4);
});

test('starts once when a move ends and somebody starts it too', async () => {
  const { writer, ports, steps } = createWriter();
  await writer.start();
  const finishMove = await startMove(ports);
  finishMove(DEFAULT_LEGACY_FENCE);
  // Competes with the start that the message sets off; a single further 'resume' shows that the
  // two became one.
  await writer.start();
  await settle();
  expect(steps).toEqual(['resume', 'capture', 'capture', 'flush', 'resume']);
});

test('goes on when the move fails, as it does after a save that failed', async () => {
  let permit: WritePermit | undefined;
  const { writer, ports, steps } = createWriter({
    flushFrozen(given) {
      permit = given;
      throw new Error('The storage is full');
    },
  });
  await writer.start();
  const finishMove = await startMove(ports);
  // The writer itself marked the move as failed in the fence. It gave up its lock nonetheless, or
  // `startMove` would not have returned.
  expect(ports.fence.record?.pending?.failed).toBe(true);
  // A flush that throws ends its permit just as one that succeeds.
  expect(permit?.assertActive).toThrow('LEGACY_PERMIT_CLOSED');
  finishMove({ ...DEFAULT_LEGACY_FENCE, pending: pending({ failed: true }) });
  await settle();
  expect(writer.state.phase).toBe('running');
  expect(steps.at(-1)).toBe('resume');
  expect(writer.runSync(() => 'written')).toBe('written');
});

test('an activation holds the writer, saved and without its lease, until the same activation resumes it', async () => {
  const { writer, steps, ports } = createWriter();
  await writer.start();
  expect(await writer.activation.pause('update')).toEqual({
    activationId: 'update',
    epoch: 1,
    resource: 'preferences',
  });
  // A message would wake a writer paused for a move. Here it must change nothing, so the last step
  // stays 'flush'.
  ports.channel.publish();
  await settle();
  expect([steps.at(-1), writer.state]).toMatchObject(['flush', { phase: 'paused', hasLease: false }]);
  await expect(writer.start()).rejects.toEqual(codeOf('LEGACY_ACTIVATION_PAUSED'));
  // A wrong id is refused without ending the pause, and the right one still works afterwards.
  await expect(writer.activation.resume('other')).rejects.toEqual(codeOf('LEGACY_ACTIVATION_INVALID'));
  await writer.activation.resume('update');
  await settle();
  expect([steps.at(-1), writer.state]).toMatchObject(['resume', { phase: 'running', hasLease: true }]);
});
