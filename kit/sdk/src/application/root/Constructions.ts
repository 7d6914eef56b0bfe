/*
 * Remembers each construction in a record and passes its work through a gate, so that `drain` can
 * wait for it. `reserve` serves callers that settle by hand, `run` awaits a factory; either way
 * the record ends by commit, failure or denial, which settles its `completion`. Records stay in
 * the map afterwards, so that a clean-up can be retried by id and what is still held shows up as a
 * blocker.
 */
import type { Reservation } from '../../contracts/lifecycle';
import { AcceptedWorkGate } from './AcceptedWorkGate';
import { ConstructionRecord } from './ConstructionRecord';

export interface ConstructionTools {
  /** Hands a resource over to the application as soon as it exists. */
  own<Value>(value: Value, cleanup?: (this: Value) => unknown): Value;
  /** Ends the construction. As long as nothing is owned, this is known to leave nothing behind. */
  deny(error: unknown): never;
}

/** The application's memory of everything it has made, oldest first. */
export class Constructions {
  readonly gate = new AcceptedWorkGate();
  private readonly records = new Map<string, ConstructionRecord>();

  /** `onChange` hears of each step that may turn a clean page into an unclean one, or back. */
  constructor(
    private readonly isOpen: () => boolean,
    private readonly onChange: () => void,
  ) {}

  assertCanConstruct(): void {
    if (!this.isOpen()) throw new Error('Application SDK Root is not open');
  }

  reserve(): Reservation {
    this.assertCanConstruct();
    this.gate.requireOpen();
    const record = this.addRecord();
    // Kept outside the callback, so that the synchronous `checkpoint` and `settle` can ask the
    // gate as well.
    let checkGate = () => {};
    void this.gate.run(async (check) => {
      checkGate = check;
      record.factoryStarted = true;
      // The gate's work lasts until the reservation settles. A failure counts as an end too, hence
      // the swallowed rejection; `isSettled` follows only after the clean-up.
      await record.completion.promise.catch(() => {});
      record.isSettled = true;
    });
    const assertActive = () => {
      if (!record.isActive) throw new Error('Synchronous construction has already settled');
    };
    return Object.freeze<Reservation>({
      own: (value, cleanup) => record.own(value, cleanup),
      checkpoint: () => {
        assertActive();
        checkGate();
      },
      settle: (result) => {
        assertActive();
        if (result.kind === 'success') {
          // Must come before `commit`: if the gate refuses, the record is still active and the
          // caller can settle it as a failure.
          checkGate();
          record.commit();
        } else {
          // Closed before the asynchronous clean-up begins, so a second `settle` throws at once.
          record.isActive = false;
          this.onChange();
          void record.fail(result.error);
        }
      },
    });
  }

  async run<Value>(factory: (tools: ConstructionTools) => Value | Promise<Value>): Promise<Value> {
    this.assertCanConstruct();
    const record = this.addRecord();
    try {
      return await this.gate.run((check) => this.construct(record, factory, check));
    } catch (error) {
      // The factory never ran, so nothing can be held. Without this denial `completion` would stay
      // pending and `drain` would not end.
      if (!record.factoryStarted) record.deny(error);
      throw error;
    } finally {
      record.isActive = false;
      record.isSettled = true;
      this.onChange();
    }
  }

  async retryCleanup(id: string): Promise<void> {
    const record = this.records.get(id);
    if (!record) throw new Error('Unknown construction record');
    // A clean-up under way may be joined; otherwise the construction must have ended, or its
    // resources would be released while in use.
    if (!record.cleaning && !record.isSettled) throw new Error('Construction has not settled');
    await record.clean();
  }

  /** Waits until nothing is under way any more. The gate has to be closed. */
  async drain(): Promise<void> {
    do {
      await this.gate.drain();
      const ends = [...this.records.values()].flatMap(({ completion, cleaning = Promise.resolve() }) => [
        completion.promise,
        cleaning,
      ]);
      // Failures count as ends here. The list is a snapshot, so the loop looks again for clean-ups
      // that began meanwhile.
      await Promise.allSettled(ends);
    } while (!this.isQuiet());
  }

  isQuiet(): boolean {
    const isWorking = [...this.records.values()].some((record) => !record.isSettled || record.cleaning !== undefined);
    return this.gate.getMembership().pending === 0 && !isWorking;
  }

  getBlockers(): unknown[] {
    return [...this.records.values()].flatMap((record) => record.getBlockers());
  }

  getCensus() {
    return [...this.records.values()].map((record) => record.getCensus());
  }

  private addRecord(): ConstructionRecord {
    // No record is removed, so the size gives unique ids: the first is `construction:1`.
    const record = new ConstructionRecord(`construction:${this.records.size + 1}`, this.onChange);
    this.records.set(record.id, record);
    this.onChange();
    return record;
  }

  private async construct<Value>(
    record: ConstructionRecord,
    factory: (tools: ConstructionTools) => Value | Promise<Value>,
    check: () => void,
  ): Promise<Value> {
    record.factoryStarted = true;
    let denial: { error: unknown } | undefined;
    try {
      const value = await factory({
        own: (resource, cleanup) => record.own(resource, cleanup),
        deny: (error) => {
          if (!record.hasResources()) denial = { error };
          throw error;
        },
      });
      // Adopted before the check, so that a value finished too late is released by `fail` rather
      // than lost.
      record.adopt(value);
      check();
      record.commit();
      return value;
    } catch (error) {
      // A denial counts only if its own error arrives and nothing was owned since; otherwise the
      // failure path has to release or report.
      if (denial && denial.error === error && !record.hasResources()) record.deny(error);
      else await record.fail(error);
      throw error;
    }
  }
}
