/*
 * Drives one preferences engine from start to close and hands out a frozen facade that forwards to
 * it. `start` builds the platform, then the engine on top of it, and sets `ready` only once the
 * engine has started; `captureAndFreeze`, `journalSync` and `flush` choose their path by that
 * phase. The facade exists from construction on, so a `read` before `start` fails with
 * `STORAGE_NOT_READY`. `closed` is final: no path leads back from it.
 */
import type { PreferencesOwner } from '../../application/configuration';
import type { ApplicationVariant } from '../../contracts/variants';
import type { Preferences } from '../../preferences/catalogue';
import type { PreferenceId } from '../../preferences/preferenceSchema';
import type { PreferencesStorage, StoragePhase } from '../../storage/LegacyCompatibleStorageOwner';
import { ApplicationSdkStorageError } from '../../storage/storageError';
import { ensure } from '../checks';
import { PreferencesEngine } from './PreferencesEngine';
import type { StoragePlatform } from './storagePlatform';

/** Takes the engine of a name space through the application's life, and gives the stores their way to it. */
export class PreferencesStorageOwner implements PreferencesOwner {
  readonly facade: PreferencesStorage;

  #engine: PreferencesEngine | undefined;
  #platform: StoragePlatform | undefined;
  #phase: StoragePhase = 'created';
  #error: ApplicationSdkStorageError | undefined;

  constructor(
    private readonly variant: ApplicationVariant,
    private readonly configuration: { namespace: string; canWrite?: () => boolean },
    private readonly createPlatform?: (options: { namespace: string; variant: ApplicationVariant }) => StoragePlatform,
  ) {
    // The permission is asked anew for each write, so the answer may change while the application
    // runs. Without `canWrite`, writing is allowed.
    const getWritable = () => {
      ensure(configuration.canWrite?.() ?? true, 'PREFERENCES_NOT_WRITABLE');
      return this.#getEngine();
    };
    // A close here outranks the engine's own phase. The engine's error comes first, and the one
    // kept by `start` fills in where there is no engine to ask.
    const getState = () => ({
      phase: this.#isClosed() ? 'closed' : (this.#engine?.state.phase ?? this.#phase),
      error: this.#engine?.state.error ?? this.#error,
    });
    const hasUnsavedChanges = () => this.#engine?.hasUnsavedChanges ?? false;
    this.facade = Object.freeze<PreferencesStorage>({
      read: <Id extends PreferenceId>(id: Id) => this.#getEngine().read(id) as Preferences[Id] | undefined,
      readLegacy: <Id extends PreferenceId>(id: Id) => this.#getEngine().readLegacy(id) as Preferences[Id] | undefined,
      write: (id, value, context) => getWritable().write(id, value, context),
      bindSnapshot: (id, read, context) => getWritable().bindSnapshot(id, read, context),
      flush: () => this.#flushAll(),
      get state() {
        return getState();
      },
      get hasUnsavedChanges() {
        return hasUnsavedChanges();
      },
    });
  }

  async start(): Promise<void> {
    ensure(!this.#isClosed(), 'STORAGE_CLOSED');
    this.#phase = 'starting';
    try {
      const { variant } = this;
      const { namespace } = this.configuration;
      ensure(this.createPlatform, 'STORAGE_PLATFORM_UNAVAILABLE');
      this.#platform = this.createPlatform({ namespace, variant });
      this.#engine = new PreferencesEngine(variant, namespace, this.#platform);
      await this.#engine.start();
      // `close` may have run while the engine was starting. Without this check the next line would
      // turn `closed` back into `ready`.
      ensure(!this.#isClosed(), 'STORAGE_CLOSED');
      this.#phase = 'ready';
    } catch (error) {
      if (!this.#isClosed()) this.#phase = 'blocked';
      this.#error =
        error instanceof ApplicationSdkStorageError
          ? error
          : new ApplicationSdkStorageError('STORAGE_START_FAILED', error);
      throw error;
    }
  }

  /** An application that ends while it starts has nothing to save. */
  captureAndFreeze(): void {
    if (this.#phase === 'ready') this.#getEngine().captureAndFreeze();
    else this.close();
  }

  resume(): void {
    ensure(!this.#isClosed(), 'STORAGE_CLOSED');
    this.#getEngine().resume();
  }

  journalSync(): void {
    if (this.#phase === 'ready') this.#getEngine().journalSync();
  }

  async flush(): Promise<void> {
    // After closing, this passes if nothing was left unsaved and fails otherwise, so a caller
    // can't take lost changes for saved ones.
    ensure(!this.#isClosed() || !this.facade.hasUnsavedChanges, 'STORAGE_CLOSED_WITH_UNSAVED_CHANGES');
    if (this.#phase === 'ready') await this.#flushAll();
  }

  close(): void {
    if (this.#isClosed()) return;
    // Set before the cleanup, so a repeated call returns at once. The engine is kept, as `flush`
    // still asks it for unsaved changes.
    this.#phase = 'closed';
    try {
      this.#engine?.close();
    } finally {
      // The platform is let go even when closing the engine throws.
      this.#platform?.preferences.dispose();
    }
  }

  /** A flush that is under way already may have left the newest change behind. */
  async #flushAll(): Promise<void> {
    const engine = this.#getEngine();
    do await engine.flush();
    while (engine.hasUnsavedChanges);
  }

  #getEngine(): PreferencesEngine {
    ensure(this.#engine, this.#isClosed() ? 'STORAGE_CLOSED' : 'STORAGE_NOT_READY');
    return this.#engine;
  }

  #isClosed(): boolean {
    return this.#phase === 'closed';
  }
}
