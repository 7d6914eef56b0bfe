/*
 * Lets stores read, write and bind preferences under their legacy storage keys. `start` prepares
 * the cache, except on the web, and then starts a saver, through which nearly all records pass;
 * before that and after `close`, whatever needs the saver throws. Stores use the `facade`: a bound
 * store is saved as it changes, while a value that is only written sits in a cell until a store
 * takes over. `#phase` governs what is allowed, and an orderly end calls `captureAndFreeze`,
 * `journalSync` and `close` in this order.
 */
import { runCleanups } from '@pelora/async';
import { observable, reaction, runInAction, type IObservableValue } from 'mobx';

import type { CredentialStore, StorageFacade, StorageOwner } from '../contracts/storage';
import { APPLICATION_VARIANTS, type ApplicationVariant } from '../contracts/variants';
import { createCredentialStore } from '../credentials/createCredentialStore';
import { bootstrapLegacyCache, type LegacyCacheState } from '../migration/bootstrapLegacyCache';
import { STORAGE_SCHEMAS, type Preferences } from '../preferences/catalogue';
import type { PreferenceId } from '../preferences/preferenceSchema';
import { LegacySettingsSaver, SAVE_FAILED } from './LegacySettingsSaver';
import { createLegacyStoragePlatform, type LegacyStoragePorts } from './legacyStoragePlatform';
import type { PreparedStartup } from './runPreparedLegacyStartup';
import { ApplicationSdkStorageError } from './storageError';
import { parseJson } from './storageKeys';
import { unwrap } from './StoredSnapshots';

/**
 * A start leads from 'created' over 'starting' to 'ready', or to 'blocked' when it fails.
 * Capturing leads to 'frozen' and `resume` back to 'ready'. `close` sets 'closed' from any phase.
 */
export type StoragePhase = 'created' | 'starting' | 'ready' | 'frozen' | 'blocked' | 'closed';

/** What the storage stands on. Tests put their own in its place. */
export interface StorageOwnerEnvironment {
  createPorts(): LegacyStoragePorts;
  storage: Storage;
  credentials: CredentialStore;
  page: Pick<EventTarget, 'addEventListener' | 'removeEventListener'>;
}

/**
 * There is at most one binding for each preference. Whether it has a `cell` decides if a write or
 * a new store may take its place.
 */
interface Binding {
  end: () => void;
  /** Holds the last written value, where no store is bound. */
  cell?: IObservableValue<unknown>;
}

/**
 * `stopWatching` is replaced each time watching begins, so one binding can be stopped by a freeze
 * and watched again after `resume`.
 */
interface LocaleBinding {
  read: () => unknown;
  stopWatching: () => void;
}

/** The facade with the type of each preference. */
export interface PreferencesStorage extends StorageFacade<PreferenceId> {
  read<Id extends PreferenceId>(id: Id): Preferences[Id] | undefined;
  readLegacy<Id extends PreferenceId>(id: Id): Preferences[Id] | undefined;
}

/**
 * Being a function, it touches `localStorage` and `window` only when an owner is created without
 * an environment of its own.
 */
const createPageEnvironment = (): StorageOwnerEnvironment => ({
  createPorts: createLegacyStoragePlatform,
  storage: localStorage,
  credentials: createCredentialStore({
    space: 'connectionSettings',
    key: globalThis.shellApi?.passwordStoreKey,
  }),
  page: window,
});

/** Keeps every preference where earlier versions of the client have always kept it. */
export class LegacyCompatibleStorageOwner implements StorageOwner<PreferenceId> {
  readonly facade: PreferencesStorage;
  #phase: StoragePhase = 'created';
  #error: ApplicationSdkStorageError | undefined;
  /**
   * Kept apart from `#error` so that `flush` goes on failing after an incomplete capture, even if
   * everything that was taken has been written. A later full capture or `resume` clears it.
   */
  #captureError: unknown;
  #ports: LegacyStoragePorts | undefined;
  #bootstrap: PreparedStartup<LegacyCacheState> | undefined;
  #saver: LegacySettingsSaver | undefined;
  #closing: Promise<void> | undefined;
  readonly #bindings = new Map<PreferenceId, Binding>();
  #locale: LocaleBinding | undefined;

  /** `canWrite` is false while the application is suspended. */
  constructor(
    private readonly variant: ApplicationVariant,
    private readonly canWrite: () => boolean,
    private readonly environment = createPageEnvironment(),
  ) {
    if (!APPLICATION_VARIANTS.includes(variant)) throw new ApplicationSdkStorageError('UNSUPPORTED_STORAGE_VARIANT');
    const read = <Id extends PreferenceId>(id: Id) => this.#read(id) as Preferences[Id] | undefined;
    // Inside the getters below `this` would be the facade, which has no private members of this
    // class; hence these closures.
    const getState = () => this.#getState();
    const hasUnsavedChanges = () => this.#hasUnsavedChanges();
    this.facade = Object.freeze({
      read,
      readLegacy: read,
      write: (id: PreferenceId, value: unknown, context?: unknown) => this.#write(id, value, context),
      bindSnapshot: (id: PreferenceId, readSnapshot: () => unknown, context?: unknown) =>
        this.#bindSnapshot(id, readSnapshot, context),
      flush: () => this.flush(),
      get state() {
        return getState();
      },
      get hasUnsavedChanges() {
        return hasUnsavedChanges();
      },
    });
  }
  async start(): Promise<void> {
    // An owner starts once. After a failure its phase is 'blocked', so another attempt needs a new
    // owner.
    if (this.#phase !== 'created') throw new ApplicationSdkStorageError('STORAGE_ALREADY_STARTED');
    this.#phase = 'starting';
    const { createPorts, storage, credentials, page } = this.environment;
    try {
      const ports = createPorts();
      this.#ports = ports;
      const { variant } = this;
      if (variant !== 'web') {
        // The bootstrap is stored before it is awaited, so that `close` can abort it in the
        // meantime.
        this.#bootstrap = bootstrapLegacyCache({ variant, ports, storage });
        await this.#bootstrap.promise;
      }
      // `close` may have run during the wait. Without this check a saver would be created that
      // nobody closes.
      this.#assertOpen();
      this.#saver = new LegacySettingsSaver({ variant, ports, storage, credentials, page });
      await this.#saver.start();
      // Checked again after the second wait, or 'ready' would overwrite 'closed'.
      this.#assertOpen();
      this.#phase = 'ready';
    } catch (error) {
      this.#error = new ApplicationSdkStorageError('STORAGE_START_FAILED', error);
      // A start that was ended by `close` stays 'closed' and doesn't become 'blocked'.
      if (!this.#isClosed()) this.#phase = 'blocked';
      throw error;
    }
  }

  /** Takes what all stores hold now. From here on the stored preferences change no more, except by these values. */
  captureAndFreeze(): void {
    if (!this.#canHoldChanges()) return;
    // Set before the values are taken, so writes and new bindings are refused from here on, even
    // if the capture fails.
    this.#phase = 'frozen';
    const saver = this.#getSaver();
    const locale = this.#locale;
    locale?.stopWatching();
    try {
      // The locale is staged separately because it is watched here and not bound through the
      // saver.
      runCleanups([() => locale && saver.stageLocale(locale.read()), () => saver.captureAndFreeze()], SAVE_FAILED);
      this.#captureError = undefined;
    } catch (error) {
      // The phase stays 'frozen' after a failure, so `journalSync` can still write what could be
      // taken.
      this.#captureError = this.#error = new ApplicationSdkStorageError('STORAGE_CAPTURE_FAILED', error);
      throw error;
    }
  }

  /** Writes what was taken, before the page can go away. */
  journalSync(): void {
    if (this.#canHoldChanges()) this.#getSaver().flushCaptured();
  }

  async flush(): Promise<void> {
    if (this.#isClosed()) {
      // Nothing can be saved after closing, so all that is left is to tell whether something was
      // lost.
      if (this.#hasUnsavedChanges()) throw new ApplicationSdkStorageError('STORAGE_CLOSED_WITH_UNSAVED_CHANGES');
      return;
    }
    if (!this.#canHoldChanges()) return;
    try {
      // While frozen, only the captured values are written; the stores may have changed since
      // then.
      if (this.#phase === 'frozen') this.#getSaver().flushCaptured();
      else this.#saveAll();
      // Whatever could be taken is safe by now.
      if (this.#captureError) throw this.#captureError;
      this.#error = undefined;
    } catch (error) {
      this.#error = new ApplicationSdkStorageError('STORAGE_FLUSH_FAILED', error);
      throw error;
    }
  }

  resume(): void {
    // Nothing to undo when no freeze took place, for instance when it is called twice.
    if (this.#phase === 'ready') return;
    this.#getSaver().resume();
    // The freeze stopped the watcher. Watching again also writes the current locale, which makes
    // up for changes made in between.
    if (this.#locale) this.#watchLocale(this.#locale);
    this.#captureError = undefined;
    this.#phase = 'ready';
  }

  /** Saves a last time. After a failure another call tries again. */
  close(): Promise<void> {
    // The phase changes first, so a start that is still under way stops at its next `#assertOpen`.
    this.#phase = 'closed';
    this.#bootstrap?.abort();
    // Calls made during a close share its promise. A failure clears it, which is what lets the
    // next call try again.
    this.#closing ??= this.#close().catch((error: unknown) => {
      this.#closing = undefined;
      throw error;
    });
    return this.#closing;
  }

  async #close(): Promise<void> {
    await this.#bootstrap?.close();
    // If this last save fails, the steps below are not reached: bindings and ports are still there
    // for the next attempt.
    await this.#saver?.close();
    for (const { end } of this.#bindings.values()) end();
    this.#bindings.clear();
    this.#ports?.dispose();
  }

  #read(id: PreferenceId): unknown {
    // Called for every id, also for those read straight from the storage, so that no read succeeds
    // before the start or after closing.
    const saver = this.#getSaver();
    switch (id) {
      case 'locale':
        // The storage gives null for a missing key, and the facade promises undefined.
        return this.environment.storage.getItem('lang') ?? undefined;
      case 'purgatoryAutoConnectionSettings': {
        const {
          legacyKeys: [key],
          decode,
        } = STORAGE_SCHEMAS[this.variant][id];
        const decoded = decode(key && parseJson(this.environment.storage.getItem(key)));
        // A record that doesn't decode counts as absent here and is not reported.
        return decoded.status === 'valid' ? decoded.value : undefined;
      }
      default:
        return saver.readSnapshot(id);
    }
  }

  #write(id: PreferenceId, value: unknown, context: unknown): void {
    this.#assertWritable();
    // Encoding comes before any change, so an invalid value throws and leaves both the cell and
    // the storage as they were.
    const encoded = unwrap<unknown>(STORAGE_SCHEMAS[this.variant][id].encode(value, context));
    const binding = this.#bindings.get(id);
    // A binding without a cell belongs to a store, whose next save would overwrite the written
    // value.
    if (binding && !binding.cell) throw new ApplicationSdkStorageError('LEGACY_SETTINGS_ALREADY_BOUND');
    if (id === 'locale') {
      // The locale gets no cell: it is written at once and read back from the storage.
      this.#getSaver().writeLocale(encoded);
      return;
    }
    if (binding?.cell) {
      const { cell } = binding;
      runInAction(() => cell.set(encoded));
    } else {
      const cell = observable.box(encoded, { deep: false });
      // The cell is bound like a store, so a written value takes the same path to the storage and
      // can be saved again after a failure.
      this.#bind(id, () => cell.get(), context, cell);
    }
    this.#getSaver().flush();
  }

  /** A store that binds takes over from a value that was only written. */
  #bindSnapshot(id: PreferenceId, readSnapshot: () => unknown, context: unknown): () => void {
    this.#assertWritable();
    const previous = this.#bindings.get(id);
    if (previous) {
      if (!previous.cell) throw new ApplicationSdkStorageError('LEGACY_SETTINGS_ALREADY_BOUND');
      try {
        // Saves the last written value before its binding ends, because the store's own value
        // isn't written by the binding itself.
        this.#getSaver().flush();
      } catch {
        // The store's own saves make up for it: what it holds is newer.
      }
      previous.end();
      this.#bindings.delete(id);
    }
    return this.#bind(id, readSnapshot, context);
  }

  #bind(id: PreferenceId, readSnapshot: () => unknown, context: unknown, cell?: IObservableValue<unknown>): () => void {
    // The binding is started before it is recorded, so one that throws leaves no entry to block
    // the id.
    const binding = { end: this.#startBinding(id, readSnapshot, context), cell };
    this.#bindings.set(id, binding);
    return () => {
      // An unbind function called late or twice must not remove the binding that has followed this
      // one.
      if (this.#bindings.get(id) !== binding) return;
      this.#bindings.delete(id);
      binding.end();
    };
  }

  #startBinding(id: PreferenceId, readSnapshot: () => unknown, context: unknown): () => void {
    switch (id) {
      case 'locale': {
        const locale = { read: readSnapshot, stopWatching: () => {} };
        // Watching writes the value first and throws if it is invalid; `#locale` is then never
        // set.
        this.#watchLocale(locale);
        this.#locale = locale;
        return () => {
          locale.stopWatching();
          this.#locale = undefined;
        };
      }
      case 'pwaState':
        return this.#getSaver().bindPwaState(readSnapshot);
      case 'purgatoryAutoConnectionSettings':
        throw new ApplicationSdkStorageError('READ_ONLY_STORAGE_SCHEMA');
      default:
        return this.#getSaver().bindSnapshot(id, readSnapshot, { context });
    }
  }

  /** The locale is saved at once: the page's first script needs it at the next start. */
  #watchLocale(locale: LocaleBinding): void {
    const saver = this.#getSaver();
    // A mobx reaction runs its effect only on later changes, so the current value has to be
    // written here.
    saver.writeLocale(locale.read());
    locale.stopWatching = reaction(locale.read, (value) => saver.writeLocale(value), {
      // mobx doesn't pass errors of a reaction on to the code that made the change, so they are
      // kept for the facade's state.
      onError: (error: unknown) => {
        this.#error = new ApplicationSdkStorageError('LEGACY_SETTINGS_INVALID_DTO', error);
      },
    });
  }

  #saveAll(): void {
    const saver = this.#getSaver();
    if (this.#locale) saver.writeLocale(this.#locale.read());
    saver.flush();
  }

  #getState(): { phase: StoragePhase; error?: ApplicationSdkStorageError } {
    // The owner's own error goes before that of the saver.
    const error = this.#error ?? this.#saver?.state.error;
    return { phase: this.#phase, error: error === undefined ? undefined : toReportedError(error) };
  }

  #hasUnsavedChanges(): boolean {
    // An error counts as unsaved changes only while something is bound: a failed start without
    // bindings has nothing to lose.
    const hasFailed = this.#captureError !== undefined || (this.#error !== undefined && this.#bindings.size > 0);
    return hasFailed || (this.#saver?.state.isUnsaved ?? false);
  }

  #getSaver(): LegacySettingsSaver {
    if (!this.#saver || this.#isClosed()) throw new ApplicationSdkStorageError('STORAGE_NOT_READY');
    return this.#saver;
  }

  #assertWritable(): void {
    // `canWrite` is asked at each call, since the application can be suspended while the phase is
    // still 'ready'.
    if (this.#phase !== 'ready' || !this.canWrite()) throw new ApplicationSdkStorageError('STORAGE_FROZEN');
  }

  #assertOpen(): void {
    if (this.#isClosed()) throw new ApplicationSdkStorageError('STORAGE_CLOSED');
  }

  /** Before, nobody can have given it any: an application that ends while it starts loses nothing. */
  #canHoldChanges(): boolean {
    return this.#phase === 'ready' || this.#phase === 'frozen';
  }

  #isClosed(): boolean {
    return this.#phase === 'closed';
  }
}

/**
 * Errors that already have a storage code keep it; anything else is wrapped, so that readers of
 * the state can rely on one type.
 */
const toReportedError = (error: unknown) =>
  error instanceof ApplicationSdkStorageError ? error : new ApplicationSdkStorageError('LEGACY_STORAGE_FAILED', error);
