/*
 * Keeps the receive quality of one connection up to date and changes it on request. Values come
 * from two subscriptions and from direct reads, and they end in one setter that makes older reads
 * void. A change request just tracks its own progress; the new quality shows when the connection
 * reports it. The function that `start` returns has to be called to drop the subscriptions.
 */
import { createDebugLogger } from '@pelora/features';
import { OperationRelevance } from '@pelora/framework';
import type { RecvQuality } from '@pelora/voxlane';
import { observable, runInAction } from 'mobx';

import type { ConnectionState, RecvQualityState } from '../../connection';
import { executeAction, isCancellation, type Notificator, runConnectionCommand } from '../../shared';

const logFailure = createDebugLogger('RecvQualityStore').resolveDebugByMessage('failed to read the quality');

/** The quality in which a spectator receives the conference. There is none without a receive session. */
export class RecvQualityStore {
  /**
   * Shallow, so the received objects are kept as they are; a new quality has to replace `current`,
   * as a change inside it would not be noticed.
   */
  readonly state = observable<{ current?: RecvQualityState; isChanging: boolean }>(
    { current: undefined, isChanging: false },
    {},
    { deep: false },
  );
  readonly #reads = new OperationRelevance();
  #abortChange: (() => void) | undefined;

  constructor(
    private readonly commands: ConnectionState['executableActions'],
    private readonly failureNotice: Notificator['recvQuality']['errors']['changeRecvQualityError'],
  ) {}

  /** Returns the end of it. */
  start(): () => void {
    const { subscribeRecvQualityAvailability, subscribeRecvQualityChanged } = this.commands;
    const ends = [
      subscribeRecvQualityAvailability.subscribe((isAvailable) => (isAvailable ? this.#read() : this.#set(undefined))),
      subscribeRecvQualityChanged.subscribe((current) => this.#set(current)),
    ];
    // The session may have begun before the bar showed this control.
    this.#read();
    return () => {
      for (const end of ends) end();
      this.#abortChange?.();
      // Clearing also voids a read still on its way, so it cannot write after the end.
      this.#set(undefined);
    };
  }

  async setRecvQuality(quality: RecvQuality): Promise<void> {
    // A second pick during a change is dropped, not queued.
    if (this.state.isChanging) return;
    runInAction(() => (this.state.isChanging = true));
    void this.failureNotice.hide();
    const { promise, abort } = runConnectionCommand(this.commands.setRecvQuality, quality);
    this.#abortChange = abort;
    try {
      await promise;
    } catch (error) {
      if (!isCancellation(error)) void this.failureNotice.show();
    } finally {
      runInAction(() => (this.state.isChanging = false));
    }
  }

  #read(): void {
    const id = this.#reads.startOperation();
    executeAction(this.commands.getRecvQuality, undefined)
      .then((found) => {
        if (this.#reads.hasCurrent(id)) this.#set(found);
      })
      .catch(logFailure);
  }

  #set(current: RecvQualityState | undefined): void {
    // A read may answer late: if `high` is reported while a read that will find `low` is running,
    // the read's id is no longer current and `low` is dropped.
    this.#reads.cancelOperations();
    runInAction(() => (this.state.current = current));
  }
}
