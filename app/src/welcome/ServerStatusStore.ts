/*
 * Asks the server for an address and keeps the outcome as an observable status, which goes from
 * "checking" to either "answers" or "silent" with each `check`.
 */
import { makeAutoObservable } from 'mobx';

const TIME_LIMIT = 40_000;

/** Whether the conferencing server answers. */
export class ServerStatusStore {
  status: 'checking' | 'answers' | 'silent' = 'checking';

  constructor(readonly serverUrl: string) {
    makeAutoObservable(this);
  }

  async check() {
    this.show('checking');
    try {
      const response = await fetch(`https://${this.serverUrl}/api/v1/address`, {
        signal: AbortSignal.timeout(TIME_LIMIT),
      });
      const { ip } = (await response.json()) as { ip?: unknown };
      this.show(response.ok && typeof ip === 'string' && ip !== '' ? 'answers' : 'silent');
    } catch {
      this.show('silent');
    }
  }

  /**
   * What follows an `await` in `check` is outside its action, so each change goes through this
   * method, which `makeAutoObservable` makes an action of its own.
   */
  private show(status: ServerStatusStore['status']) {
    this.status = status;
  }
}
