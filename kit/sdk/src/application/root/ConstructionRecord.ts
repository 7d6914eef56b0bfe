import { createDeferred, throwCollectedErrors } from '@pelora/framework';

export type ConstructionState =
  | 'pending'
  | 'committed'
  /** Refused before it began or before it had anything. */
  | 'denied'
  /** Something may still be held, and nobody knows what or how to release it. */
  | 'unknown-partial'
  | 'cleanup-failed'
  | 'rolled-back';

export type Failure = { error: unknown };
type Cleanup = (this: unknown) => unknown;

type Resource = {
  value?: unknown;
  cleanup?: Cleanup;
  isReleased: boolean;
  /** Came while the record was being cleaned, so only the next clean-up can release it. */
  isDeferred: boolean;
  failure?: Failure;
};

/** One construction with all that it acquired. Nothing is forgotten before its release has succeeded. */
export class ConstructionRecord {
  state: ConstructionState = 'pending';
  factoryStarted = false;
  /** Whether the construction may still acquire and settle. */
  isActive = true;
  /** Whether its work has ended. */
  isSettled = false;
  failure?: Failure;
  cleaning?: Promise<void>;
  readonly completion = createDeferred();
  readonly cleanupHistory: unknown[] = [];
  private readonly resources: Resource[] = [];

  constructor(
    readonly id: string,
    private readonly onChange: () => void,
  ) {}

  hasResources(): boolean {
    return this.resources.length > 0;
  }

  /** What keeps the page from being declared clean. */
  getBlockers(): unknown[] {
    if (this.state !== 'unknown-partial' && this.state !== 'cleanup-failed') return [];
    return [...errorsOf([this]), ...errorsOf(this.resources)];
  }

  getCensus() {
    const { id, state, factoryStarted, isSettled: settled } = this;
    return Object.freeze({
      id,
      state,
      factoryStarted,
      settled,
      retained: this.getRetained().length,
      error: this.failure?.error,
      cleanupHistory: [...this.cleanupHistory],
      cleanupErrors: errorsOf(this.resources),
    });
  }

  own<Value>(value: Value, cleanup?: (this: Value) => unknown): Value {
    this.adopt(value, cleanup as Cleanup | undefined);
    if (this.isActive) return value;
    const error = new Error('Construction received a resource after settlement');
    this.state = 'unknown-partial';
    this.failure ??= { error };
    throw error;
  }

  /** A value that is held already is not held twice, but may get the clean-up that it lacked. */
  adopt(value: unknown, cleanup?: Cleanup): void {
    if (value == null && !cleanup) return;
    const known = this.cleaning ? undefined : this.findRetained(value, cleanup);
    if (known) {
      if (!cleanup || known.cleanup) return;
      known.cleanup = cleanup;
      known.failure = undefined;
    } else {
      const resource: Resource = { value, cleanup, isReleased: false, isDeferred: Boolean(this.cleaning) };
      this.resources.push(resource);
      if (resource.isDeferred) {
        this.recordFailure(resource, new Error('Resource acquired during cleanup needs a later cleanup attempt'));
      }
    }
    this.onChange();
  }

  commit(): void {
    this.isActive = false;
    this.state = 'committed';
    this.onChange();
    this.completion.resolve();
  }

  /** Ends the construction as a failed one and releases what it acquired. */
  async fail(reason: unknown): Promise<void> {
    this.failure = { error: reason };
    if (this.hasResources()) await Promise.allSettled([this.clean()]);
    else this.state = 'unknown-partial';
    this.completion.reject(reason);
  }

  /** Ends a construction that has nothing to release. */
  deny(error: unknown): void {
    this.failure = { error };
    this.state = 'denied';
    this.completion.reject(error);
  }

  /** Releases what is still held. What can't be released stays for the next attempt. */
  clean(): Promise<void> {
    if (this.cleaning) return this.cleaning;
    if (!this.hasResources()) {
      return this.state === 'unknown-partial' ? Promise.reject(this.failure?.error) : Promise.resolve();
    }
    const result = createDeferred();
    this.cleaning = result.promise;
    this.onChange();
    this.releaseAll().then(result.resolve, result.reject);
    return result.promise;
  }

  private async releaseAll(): Promise<void> {
    const retained = this.getRetained().toReversed();
    for (const resource of retained) resource.isDeferred = false;
    await Promise.all(retained.map((resource) => this.release(resource)));

    for (const resource of this.getRetained()) {
      if (!resource.cleanup && !resource.failure) {
        this.recordFailure(resource, new Error('Acquired resource has no cleanup handle'));
      }
    }
    this.cleaning = undefined;
    this.state = this.judge();
    this.onChange();
    const errors = errorsOf(this.resources);
    if (errors.length > 0) throwCollectedErrors(errors, 'Failed to clean construction resources');
  }

  private async release(resource: Resource): Promise<void> {
    const { value, cleanup } = resource;
    if (!cleanup) return;
    try {
      await cleanup.call(value);
    } catch (error) {
      this.recordFailure(resource, error);
      return;
    }
    Object.assign(resource, { isReleased: true, value: undefined, cleanup: undefined, failure: undefined });
    this.onChange();
  }

  private judge(): ConstructionState {
    if (this.getRetained().some(({ cleanup, isDeferred }) => !cleanup || isDeferred)) return 'unknown-partial';
    return this.resources.some(({ failure }) => failure) ? 'cleanup-failed' : 'rolled-back';
  }

  private getRetained(): Resource[] {
    return this.resources.filter(({ isReleased }) => !isReleased);
  }

  private findRetained(value: unknown, cleanup?: Cleanup): Resource | undefined {
    const same = this.getRetained().filter((resource) => resource.value === value);
    return same.find((resource) => !cleanup || !resource.cleanup || resource.cleanup === cleanup);
  }

  private recordFailure(resource: Resource, error: unknown): void {
    resource.failure = { error };
    this.cleanupHistory.push(error);
  }
}

/** The failures that there are, in order. */
export function errorsOf(places: readonly { failure?: Failure }[]): unknown[] {
  return places.flatMap(({ failure }) => (failure ? [failure.error] : []));
}
