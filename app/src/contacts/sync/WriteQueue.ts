import { createDebugLogger } from '@pelora/features';
import { has404Error } from '@pelora/fetch-json';
import { TimeoutRequester } from '@pelora/timeout-requester';
import { runInAction } from 'mobx';

import { toFailureRecord } from '../showContactsError';
import type { ContactsStore } from '../store/ContactsStore';

export type Write = {
  list: 'contacts' | 'groups';
  name: string;
  /** What others may have changed meanwhile: it is asked for at each try, and `send` is given the answer. */
  read?: () => Promise<unknown>;
  send: (present: unknown) => Promise<unknown>;
};

export type WriteQueueOptions = {
  contactsStore: ContactsStore;
  /** The pause before a failed write is tried again, in ms. */
  requestInterval: number;
  /** Whether a write would still reach the place for which it was made. */
  canSend: () => boolean;
  /** Told once, however often the same write fails. */
  onFailure: (error: unknown) => void;
  /** A write that had failed has gone through. */
  onRecovered: () => void;
  /** For failures that another try won't mend: the queue is then emptied. */
  refusal?: { hasRefused: (error: unknown) => boolean; onRefused: () => void };
};

const debug = createDebugLogger('contacts: writes');

/** Sends writes one at a time and in order, and keeps the store's two statuses true to what is saved. */
export class WriteQueue {
  readonly #writes: Write[] = [];
  readonly #retry = new TimeoutRequester();
  #sending: Promise<void> | undefined;
  #hasFailed = false;
  #isFinishing = false;

  constructor(private readonly options: WriteQueueOptions) {}

  add(...writes: Write[]): void {
    this.#writes.push(...writes);
    this.#showStatuses();
    if (!this.#hasFailed) void this.#send();
  }

  /** The last try, which leaves the store alone and shows nothing. Tells whether all is saved; the rest is dropped. */
  async finish(): Promise<boolean> {
    this.#isFinishing = true;
    this.#retry.cancelRequest();
    await this.#send();
    return this.#writes.splice(0).length === 0;
  }

  #send(): Promise<void> {
    this.#sending ??= this.#sendAll().then((hasEnded) => {
      this.#sending = undefined;
      // One that came between the end of the last and now.
      return hasEnded && this.#writes.length > 0 ? this.#send() : undefined;
    });
    return this.#sending;
  }

  /** True when it has run out of writes. */
  async #sendAll(): Promise<boolean> {
    for (let write = this.#writes[0]; write; write = this.#writes[0]) {
      if (!this.options.canSend()) return false;
      // A group may have gone, but the lists are always there: a gateway says so for a server that is away.
      let isOfList = true;
      try {
        /* oxlint-disable no-await-in-loop -- one after another is the purpose */
        const present = await write.read?.();
        // The account may have changed meanwhile, and what was read belongs to the one before.
        if (!this.options.canSend()) return false;
        isOfList = write.list === 'contacts';
        await write.send(present);
        /* oxlint-enable no-await-in-loop */
      } catch (error) {
        // The failure of a request has its body, and so the PINs.
        debug(`${write.name}: error`, toFailureRecord(error));
        if (!this.#isFinishing) this.#handleFailure(error, isOfList && has404Error(error));
        return false;
      }
      this.#writes.shift();
      if (this.#hasFailed && !this.#isFinishing) this.options.onRecovered();
      this.#hasFailed = false;
      this.#showStatuses();
    }
    return true;
  }

  #handleFailure(error: unknown, isAway: boolean): void {
    const { refusal, onFailure, requestInterval } = this.options;
    const isRefused = !isAway && refusal?.hasRefused(error);
    if (!this.#hasFailed || isRefused) onFailure(error);
    this.#hasFailed = true;
    this.#showStatuses();
    if (isRefused) {
      this.#writes.length = 0;
      refusal?.onRefused();
    } else {
      this.#retry.request(() => void this.#send(), requestInterval);
    }
  }

  #showStatuses(): void {
    if (this.#isFinishing) return;
    const { status, statusGroups } = this.options.contactsStore;
    runInAction(() => {
      for (const [list, model] of [
        ['contacts', status],
        ['groups', statusGroups],
      ] as const) {
        // Every other status is reached from this one.
        model.setSyncInProgress();
        if (!this.#writes.some((write) => write.list === list)) model.setSynced();
        else if (this.#hasFailed) model.setSyncError();
      }
    });
  }
}
