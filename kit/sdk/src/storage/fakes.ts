import { parseLegacyFence, type LegacyFence } from './legacyFence';
import type { LegacyStoragePorts } from './legacyStoragePlatform';
import { createStorageLocks } from './storageLocks';

/** For tests in Node: the page's local storage, with room for `capacity` characters. */
export class MemoryStorage implements Storage {
  readonly #entries: Map<string, string>;
  [name: string]: unknown;

  constructor(
    entries: Record<string, string> = {},
    public capacity = Infinity,
  ) {
    this.#entries = new Map(Object.entries(entries));
  }

  get length() {
    return this.#entries.size;
  }

  key = (index: number) => [...this.#entries.keys()][index] ?? null;
  getItem = (key: string) => this.#entries.get(key) ?? null;
  removeItem = (key: string) => void this.#entries.delete(key);
  clear = () => this.#entries.clear();
  toObject = () => Object.fromEntries(this.#entries);

  setItem = (key: string, value: string) => {
    // Counts keys and values as they would be after the write, so a replaced value is not counted
    // twice. With a capacity of 4, storing "123" under "ab" needs 5 and throws, and the old
    // entries remain.
    const changed = Object.entries({ ...this.toObject(), [key]: value });
    if (changed.flat().join('').length > this.capacity)
      throw new DOMException('The storage is full', 'QuotaExceededError');
    this.#entries.set(key, value);
  };
}

/**
 * For tests in Node: what the pages of one origin share. Everybody who is given the same ports is a page of that
 * origin.
 */
export function createFakeStoragePorts() {
  const listeners = new Set<() => void>();
  const fence = {
    record: undefined as LegacyFence | undefined,
    read: () => Promise.resolve(fence.record),
    async compareAndSet(_expected: LegacyFence | undefined, next: LegacyFence) {
      fence.record = parseLegacyFence(next);
    },
    async fail(pendingId: string) {
      const { record } = fence;
      // Only the transition still pending is marked, so a late report about another one changes
      // nothing. The record is replaced, not altered, which leaves copies read earlier as they
      // were.
      if (record?.pending?.id === pendingId) fence.record = { ...record, pending: { ...record.pending, failed: true } };
    },
    close: () => {},
  };
  return {
    fence,
    channel: {
      // Calls listeners at once, the publisher's own included. The copy keeps one that subscribes
      // during the round from being called in it.
      publish: () => [...listeners].forEach((listener) => listener()),
      subscribe(listener: () => void) {
        listeners.add(listener);
        return () => void listeners.delete(listener);
      },
      dispose: () => listeners.clear(),
    },
    locks: createStorageLocks(createFakeLockManager()),
    createTransitionId: () => crypto.randomUUID(),
    dispose: () => {},
  } satisfies LegacyStoragePorts;
}

function createFakeLockManager() {
  const locks = new Map<string, ReturnType<typeof createFakeLock>>();
  const request: ReturnType<typeof createFakeLock> = (name, ...rest) => {
    // One queue for each name, kept after its release, so requests for different names never wait
    // for each other.
    const lock = locks.get(name) ?? createFakeLock();
    locks.set(name, lock);
    return lock(name, ...rest);
  };
  return { request } as unknown as LockManager;
}

/** Granted in the order of the requests. */
function createFakeLock() {
  const waiting: { mode: LockMode; grant: () => void }[] = [];
  const held: LockMode[] = [];

  function grantNext() {
    const [next] = waiting;
    // Only the head of the queue is looked at. With a shared lock held and an exclusive request
    // waiting, a later shared request waits behind it.
    if (!next || held.includes('exclusive') || (held.length && next.mode === 'exclusive')) return;
    waiting.shift();
    held.push(next.mode);
    next.grant();
    // Lets neighbouring shared requests in together; after an exclusive grant the next call stops
    // at once.
    grantNext();
  }

  async function request(name: string, options: LockOptions, callback: (lock: Lock | null) => unknown) {
    const { mode = 'exclusive', signal, ifAvailable } = options;
    if (ifAvailable && held.length > 0) {
      await callback(null);
      return;
    }
    await new Promise<void>((grant, refuse) => {
      const entry = { mode, grant };
      waiting.push(entry);
      signal?.addEventListener('abort', () => {
        // Left in the queue, an aborted request would later be granted with nobody to release it.
        // Once granted, an abort changes nothing, as the promise is already settled.
        if (waiting.includes(entry)) waiting.splice(waiting.indexOf(entry), 1);
        refuse(new DOMException('The request was aborted', 'AbortError'));
      });
      grantNext();
    });
    try {
      // The lock is held until the callback's promise settles, and a failure releases it too.
      await callback({ name, mode });
    } finally {
      held.splice(held.indexOf(mode), 1);
      grantNext();
    }
  }
  return request;
}
