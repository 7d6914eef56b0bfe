/*
 * Holds two replaceable references, the page's ports and the user connection, in MobX boxes. The
 * getters and functions look into the box at each call, so an observer that ran while it was empty
 * runs again when something is put in. Missing ports give a default or undefined, not an error.
 */
import { observable, runInAction, type IObservableValue } from 'mobx';

import type { ProfileConnection, ProfilePorts } from './contracts';

const DEFAULT_RETRY_INTERVAL_MS = 5000;

/** The profile's view of the page. It exists before what it shows: the root hands in ports and connection later. */
export class ProfileCoreApi {
  /**
   * With deep observation MobX would store an observable copy of a plain object, and the identity
   * check in `hold` would no longer recognise the value that was given.
   */
  readonly #ports = observable.box<ProfilePorts | undefined>(undefined, { deep: false });
  readonly #connection = observable.box<ProfileConnection | undefined>(undefined, { deep: false });

  get retryInterval(): number {
    return this.#ports.get()?.retryInterval ?? DEFAULT_RETRY_INTERVAL_MS;
  }

  get moderationNotifications() {
    return this.#ports.get()?.moderationNotifications;
  }

  get navigation() {
    return this.#ports.get()?.navigation;
  }

  get openExternalUrl() {
    return this.#ports.get()?.openExternalUrl;
  }

  get loadError() {
    return this.#ports.get()?.loadError;
  }

  /** Replaces all ports. What it returns takes them away, unless others have come since. */
  readonly configure = (ports: ProfilePorts) => hold(this.#ports, ports);
  readonly attachConnection = (connection: ProfileConnection) => hold(this.#connection, connection);

  readonly getConnection = () => this.#connection.get();
  readonly hasAvailableAuth = () => this.#ports.get()?.hasAvailableAuth?.() ?? false;
  readonly getAuthorizationKey = () => this.#ports.get()?.getAuthorizationKey?.();
  readonly getIsRegistered = () => this.#ports.get()?.getIsRegistered?.() ?? false;
  readonly getRoom = () => this.#ports.get()?.getRoom?.();
  readonly getStreamNumber = () => this.#ports.get()?.getStreamNumber?.();
  readonly hideGroupCallErrors = () => this.#ports.get()?.hideGroupCallErrors?.();
}

function hold<Value>(box: IObservableValue<Value | undefined>, value: Value): () => void {
  runInAction(() => box.set(value));
  return () =>
    runInAction(() => {
      // If A is set and then B, ending A finds B in the box and leaves it there; ending B empties
      // the box.
      if (box.get() === value) box.set(undefined);
    });
}
