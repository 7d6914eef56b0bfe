/*
 * Keeps the state of a connection as one tagged value, so a close code can exist only while the
 * state is closed. A fresh instance counts as closed with the default code. The setters replace
 * the state without looking at the previous one.
 */
import { SERVICE_CHANNEL_CLOSE_CODE } from './constants';

type State = { name: 'closed'; code: number } | { name: 'open' | 'loggedIn' | 'failed' };

export class ServiceChannelState {
  #state: State = { name: 'closed', code: SERVICE_CHANNEL_CLOSE_CODE };

  get isClosed(): boolean {
    return this.#state.name === 'closed';
  }

  /**
   * A login doesn't end the openness, so both names count. After setFailed() the state is neither
   * open nor closed.
   */
  get isOpen(): boolean {
    return this.#state.name === 'open' || this.#state.name === 'loggedIn';
  }

  get closeCode(): number | undefined {
    return this.#state.name === 'closed' ? this.#state.code : undefined;
  }

  setOpen(): void {
    this.#state = { name: 'open' };
  }

  setClosed(code: number): void {
    this.#state = { name: 'closed', code };
  }

  setLoggedIn(): void {
    this.#state = { name: 'loggedIn' };
  }

  setFailed(): void {
    this.#state = { name: 'failed' };
  }
}
