/** Work under way that its caller can give up. `promise` then rejects with a cancel error. */
export type AbortableRequest<T> = { promise: Promise<T>; abort(): void };
