/*
 * Passes on the login manager's sleep signal and keeps the display awake through the screen
 * saver's service. Starting a blocker gives a local number at once while the request is still
 * under way; stopping it waits for the desktop's cookie and hands that back. Failures end in a
 * warning, not in an exception for the caller.
 */
import { Emitter } from '../emitter';
import type { Power, PowerEvents } from '../platform/services';
import type { BusObject, DesktopBus } from './bus';

const SCREEN_SAVER: BusObject = {
  destination: 'org.freedesktop.ScreenSaver',
  path: '/org/freedesktop/ScreenSaver',
  interface: 'org.freedesktop.ScreenSaver',
};
const LOGIN_MANAGER: BusObject = {
  destination: 'org.freedesktop.login1',
  path: '/org/freedesktop/login1',
  interface: 'org.freedesktop.login1.Manager',
};

export interface PowerSetup {
  name: string;
  connectSession(): Promise<DesktopBus | undefined>;
  warn(text: string): void;
}

export class BusPower extends Emitter<PowerEvents> implements Power {
  /** Each blocker with the number that the desktop gave for it, once it has. */
  readonly #blockers = new Map<number, Promise<{ bus: DesktopBus; cookie: unknown } | undefined>>();
  #lastId = 0;

  constructor(private readonly setup: PowerSetup) {
    super();
  }

  /** Hears from now on when the computer goes to sleep and wakes up. */
  async watchSleep(system: DesktopBus): Promise<void> {
    await system.listen(LOGIN_MANAGER, 'PrepareForSleep', (isFallingAsleep) =>
      this.emit(isFallingAsleep ? 'suspend' : 'resume'),
    );
  }

  startDisplayBlocker(): number {
    this.#lastId += 1;
    this.#blockers.set(this.#lastId, this.#inhibit());
    return this.#lastId;
  }

  /**
   * True from the start until `stopBlocker`, even while the desktop's answer is outstanding.
   */
  isBlockerActive(id: number): boolean {
    return this.#blockers.has(id);
  }

  stopBlocker(id: number): void {
    const blocker = this.#blockers.get(id);
    this.#blockers.delete(id);
    // Stopped right after starting, a blocker has no cookie yet, so the release is chained to the
    // request. `held` is undefined if that failed, and a second stop finds no entry.
    void blocker?.then(async (held) => {
      await held?.bus.call(SCREEN_SAVER, 'UnInhibit', 'u', held.cookie).catch(this.#warn);
    });
  }

  /** Should the client be killed, the desktop drops the blocker with the connection. */
  async #inhibit(): Promise<{ bus: DesktopBus; cookie: unknown } | undefined> {
    try {
      const bus = await this.setup.connectSession();
      if (!bus) return undefined;
      const [cookie] = await bus.call(SCREEN_SAVER, 'Inhibit', 'ss', this.setup.name, 'A call is active');
      return { bus, cookie };
    } catch (error) {
      this.#warn(error);
      return undefined;
    }
  }

  /**
   * An arrow function keeps `this` when it is passed to `catch` as it is.
   */
  #warn = (error: unknown): void => this.setup.warn(`The display may go to sleep: ${String(error)}`);
}
