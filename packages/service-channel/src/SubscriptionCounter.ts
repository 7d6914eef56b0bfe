import { isValidObject } from '@pelora/utils';

/** The order of the params' own keys doesn't count. No JSON text is empty, so absent params have a key to themselves. */
function toKey(event: string, params: unknown): string {
  const ordered = isValidObject(params)
    ? Object.fromEntries(Object.entries(params).toSorted(([one], [other]) => (one < other ? -1 : 1)))
    : params;
  return `${event}:${JSON.stringify(ordered) ?? ''}`;
}

/** Only the first subscriber of an event and the last one to leave concern the server. */
export class SubscriptionCounter {
  readonly #counts = new Map<string, number>();

  add(event: string, params?: unknown): { shouldSubscribe: boolean } {
    const key = toKey(event, params);
    const count = this.#counts.get(key) ?? 0;
    this.#counts.set(key, count + 1);
    return { shouldSubscribe: count === 0 };
  }

  remove(event: string, params?: unknown): { shouldUnsubscribe: boolean } {
    const key = toKey(event, params);
    const count = this.#counts.get(key) ?? 0;
    if (count > 1) this.#counts.set(key, count - 1);
    else this.#counts.delete(key);
    return { shouldUnsubscribe: count === 1 };
  }

  reset(): void {
    this.#counts.clear();
  }
}
