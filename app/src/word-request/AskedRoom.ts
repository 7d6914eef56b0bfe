import { reaction } from 'mobx';

import { isSameNumber } from '../shared';

/**
 * Where the user has asked for the word, until she is answered, takes it back or leaves. It outlives the button, which comes
 * and goes, and the countdown, since a webcast doesn't tell how long it waits.
 */
export class AskedRoom {
  #room: string | undefined;

  set(room: string | undefined): void {
    this.#room = room;
  }

  has(room: string | undefined): boolean {
    return isSameNumber(room, this.#room);
  }

  /** Whether an answer from that room is awaited. After the first, none is. */
  take(room: string): boolean {
    const isAwaited = this.has(room);
    if (isAwaited) this.#room = undefined;
    return isAwaited;
  }

  /** `getRoom` is observable. Returns the end. */
  follow(getRoom: () => string | undefined): () => void {
    return reaction(getRoom, () => this.set(undefined));
  }
}
