/*
 * Holds the single conference token in memory and tells listeners of real changes only: setting
 * the same token and origin again, or clearing twice, stays silent.
 */
import type { ReserveToken } from '../contracts';
import { Listeners } from '../Listeners';

export class ReserveTokenCollection {
  readonly #tokenChanged = new Listeners<ReserveToken>();
  #reserve: ReserveToken = { isExist: false };

  get(): ReserveToken {
    return this.#reserve;
  }

  set({ token, origin }: { token: string; origin: string }): void {
    const held = this.#reserve;
    if (!held.isExist || held.token !== token || held.origin !== origin)
      this.#replace({ isExist: true, token, origin });
  }

  clear(): void {
    if (this.#reserve.isExist) this.#replace({ isExist: false });
  }

  onChangeToken(listener: (reserve: ReserveToken) => void): () => void {
    return this.#tokenChanged.add(listener);
  }

  #replace(reserve: ReserveToken): void {
    // Stored before it is told, so a listener that calls get() finds the new value.
    this.#reserve = reserve;
    this.#tokenChanged.notify(reserve);
  }
}
