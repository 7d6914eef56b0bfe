import { runCleanups } from '@pelora/async';
import { compareStructural, reaction } from 'mobx';

import type { CredentialStore } from '../contracts/storage';
import type { ApplicationVariant } from '../contracts/variants';
import { STORAGE_SCHEMAS, type Preferences } from '../preferences/catalogue';
import { mergeUnchangedFields } from '../preferences/mergeUnchangedFields';
import { assertCurrentCacheVersion } from './legacyCacheVersion';
import type { LegacyStoragePorts } from './legacyStoragePlatform';
import { LegacyWriter, type LegacyWriterState } from './LegacyWriter';
import type { WritePermit } from './LegacyWritePermit';
import { ApplicationSdkStorageError } from './storageError';
import { StoredSnapshots, unwrap, type SnapshotId } from './StoredSnapshots';

export interface LegacySettingsSaverOptions {
  variant: ApplicationVariant;
  ports: LegacyStoragePorts;
  storage: Storage;
  credentials: CredentialStore;
  /** Tells when the page goes away. */
  page: Pick<EventTarget, 'addEventListener' | 'removeEventListener'>;
  /** Which stores may be bound. Without it, all. */
  profile?: keyof typeof PROFILES;
}

interface SnapshotOptions {
  /** For the schema's encoder. A function is asked at each reading. */
  context?: unknown;
  /** Saves the store's first snapshot at once, whatever is stored. */
  fireImmediately?: boolean;
}

interface SnapshotBinding extends SnapshotOptions {
  id: SnapshotId;
  readSnapshot: () => unknown;
  /** Wrapped, since nothing is a value too. */
  stored?: { value: unknown };
  pending?: { value: unknown };
  /** The store's last snapshot could not be read. */
  failure?: { error: unknown };
  stopWatching?: () => void;
}

const SETTINGS: readonly SnapshotId[] = ['appSettings', 'connectionSettings'];
const DESKTOP: readonly SnapshotId[] = ['notifications', 'dailerData', 'hardwareNotification'];
const PROFILES = {
  application: [...SETTINGS, ...DESKTOP, 'mediaDevicesPreferences', 'pwaState'],
  settings: [...SETTINGS, 'pwaState'],
  desktop: DESKTOP,
} satisfies Record<string, readonly SnapshotId[]>;

const SAVE_DELAY = 1000;
export const SAVE_FAILED = 'Prepared legacy settings save failed';

/**
 * Watches the stores bound to it, and saves their snapshots a moment after the last change and before the page goes
 * away.
 */
export class LegacySettingsSaver {
  readonly #writer: LegacyWriter;
  readonly #snapshots: StoredSnapshots;
  readonly #bindings = new Map<SnapshotId, SnapshotBinding>();
  #pendingLocale: string | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #error: unknown;
  #isReading = false;

  constructor(private readonly options: LegacySettingsSaverOptions) {
    this.#snapshots = new StoredSnapshots(options.variant, options.storage, options.credentials);
    this.#writer = new LegacyWriter(
      {
        resource: 'preferences',
        captureAndFreeze: () => this.captureAndFreeze(),
        flushFrozen: (permit) => this.#writePending(permit),
        resume: () => this.resume(),
      },
      options.ports,
    );
  }

  get state(): LegacyWriterState & { isUnsaved: boolean } {
    const { phase, error, ...state } = this.#writer.state;
    const bindings = [...this.#bindings.values()];
    return {
      ...state,
      phase,
      error: this.#error ?? (phase === 'running' ? undefined : error),
      isUnsaved: this.#pendingLocale !== undefined || bindings.some(({ failure, pending }) => failure ?? pending),
    };
  }

  get activation(): LegacyWriter['activation'] {
    return this.#writer.activation;
  }

  async start(): Promise<void> {
    this.#refuseWhileReading();
    await this.#writer.start();
  }

  readSnapshot<Id extends SnapshotId>(id: Id): Preferences[Id] | undefined {
    const value = this.#snapshots.read(id);
    // Now, since no store may ever be bound to it. In a full storage it has to wait, and the user isn't locked out.
    if (this.#snapshots.mustBeRewritten(id))
      this.#saveQuietly(() => this.#writer.runSync(() => this.#snapshots.write(id, value)));
    return value;
  }

  /** Throws when the first snapshot can't be read. The binding stays then, and counts as unsaved. */
  bindSnapshot(id: SnapshotId, readSnapshot: () => unknown, options: SnapshotOptions = {}): () => void {
    const { phase } = this.#writer.state;
    const isBindable = this.#hasInProfile(id) && STORAGE_SCHEMAS[this.options.variant][id].writable;
    if (!isBindable || !['created', 'starting', 'running'].includes(phase))
      throw new ApplicationSdkStorageError('LEGACY_SETTINGS_NOT_ACTIVE');
    if (this.#bindings.has(id)) throw new ApplicationSdkStorageError('LEGACY_SETTINGS_ALREADY_BOUND');
    const binding: SnapshotBinding = { ...options, id, readSnapshot };
    this.#bindings.set(id, binding);
    if (phase === 'running') this.#watch(binding);
    return () => {
      if (this.#isCurrent(binding)) this.#bindings.delete(id);
      binding.stopWatching?.();
    };
  }

  /** Saved at once, and at each change: the page may be loaded anew right after it. */
  bindPwaState(read: () => unknown): () => void {
    if (this.options.variant !== 'web' || !this.#hasInProfile('pwaState'))
      throw new ApplicationSdkStorageError('LEGACY_PWA_UNAVAILABLE');
    return this.bindSnapshot('pwaState', read);
  }

  /** Keeps the locale for the next save. */
  stageLocale(locale: unknown): void {
    this.#writer.runSync(() => this.#takeLocale(locale));
  }

  writeLocale(locale: unknown): void {
    this.#writer.runSync((permit) => {
      this.#takeLocale(locale);
      this.#writePendingLocale(permit);
    });
    this.#forgetError();
  }

  /** Saves what all stores hold now, changed or not. */
  flush(): void {
    this.#refuseWhileReading();
    clearTimeout(this.#timer);
    this.#writer.runSync((permit) => {
      try {
        this.#capture();
      } catch {
        // One store that can't be read is no reason to lose the others. The next line tells of it.
      }
      this.#writePending(permit);
    });
  }

  /** Saves what was taken before, and reads no store. */
  flushCaptured(): void {
    this.#writer.runSync((permit) => this.#writePending(permit));
  }

  /** Takes what all stores hold now, and stops watching them. */
  captureAndFreeze(): void {
    this.#refuseWhileReading();
    this.#stop();
    this.#capture();
  }

  /** Watches the stores again. */
  resume(): void {
    this.#refuseWhileReading();
    this.options.page.addEventListener('pagehide', this.#saveBeforeLeaving);
    const idle = [...this.#bindings.values()].filter(({ stopWatching }) => !stopWatching);
    runCleanups(
      idle.map((binding) => () => this.#watch(binding)),
      SAVE_FAILED,
    );
    this.#forgetError();
  }

  async close(): Promise<void> {
    this.#refuseWhileReading();
    try {
      await this.#writer.close();
      if (this.state.isUnsaved) throw new ApplicationSdkStorageError('LEGACY_SETTINGS_UNSAVED');
    } catch (error) {
      this.#error = error;
      throw error;
    } finally {
      this.#stop();
    }
  }

  #watch(binding: SnapshotBinding): void {
    this.#evaluate(binding);
    const stop = reaction(
      () => this.#read(binding),
      (value) => {
        if (!this.#isCurrent(binding)) return;
        binding.pending = { value };
        binding.failure = undefined;
        this.#saveChange(binding);
      },
      { onError: (error: unknown) => this.#noteFailure(binding, error) },
    );
    if (binding.failure) {
      stop();
      throw binding.failure.error;
    }
    binding.stopWatching = () => {
      stop();
      binding.stopWatching = undefined;
    };
    if (binding.fireImmediately) {
      binding.fireImmediately = false;
      this.#evaluate(binding, true);
      this.flushCaptured();
    } else if (binding.pending) this.#saveChange(binding);
  }

  #saveChange({ id }: SnapshotBinding): void {
    if (id === 'pwaState') this.#saveQuietly(() => this.flushCaptured());
    else this.#scheduleSave();
  }

  /** Takes the store's snapshot now. It has to be saved when it differs from the stored one, or when `isForced`. */
  #evaluate(binding: SnapshotBinding, isForced = false): void {
    try {
      const value = this.#read(binding);
      if (!binding.stored) {
        const { variant, storage } = this.options;
        assertCurrentCacheVersion(variant, storage);
        const stored = variant === 'desktop' ? value : this.#snapshots.read(binding.id);
        binding.stored = { value: binding.id === 'pwaState' ? stored : (stored ?? value) };
      }
      const hasChanged = binding.failure || !compareStructural(value, binding.stored.value);
      if (isForced || hasChanged || binding.pending) binding.pending = { value };
      binding.failure = undefined;
    } catch (error) {
      this.#noteFailure(binding, error);
      throw error;
    }
  }

  #read({ id, readSnapshot, context }: SnapshotBinding): unknown {
    this.#isReading = true;
    try {
      const { encode } = STORAGE_SCHEMAS[this.options.variant][id];
      return unwrap<unknown>(encode(readSnapshot(), typeof context === 'function' ? context() : context));
    } finally {
      this.#isReading = false;
    }
  }

  #capture(): void {
    const bindings = [...this.#bindings.values()];
    runCleanups(
      bindings.map((binding) => () => this.#evaluate(binding, true)),
      SAVE_FAILED,
    );
  }

  #writePending(permit: WritePermit): void {
    const writes = [...this.#bindings.values()].map((binding) => () => this.#writeSnapshot(binding, permit));
    try {
      runCleanups([...writes, () => this.#writePendingLocale(permit)], SAVE_FAILED);
    } catch (error) {
      this.#error = error;
      throw error;
    }
    this.#forgetError();
  }

  #writeSnapshot(binding: SnapshotBinding, permit: WritePermit): void {
    const { failure, pending } = binding;
    if (failure) throw new ApplicationSdkStorageError('LEGACY_SETTINGS_INVALID_DTO', failure.error);
    if (!pending) return;
    permit.assertActive();
    // Outside the desktop several pages may be open, and each keeps only its own changes.
    const value =
      this.options.variant === 'desktop'
        ? pending.value
        : mergeUnchangedFields(binding.stored?.value, pending.value, this.#snapshots.read(binding.id));
    this.#snapshots.write(binding.id, value);
    permit.assertActive();
    binding.stored = pending;
    binding.pending = undefined;
  }

  #takeLocale(locale: unknown): void {
    this.#pendingLocale = unwrap(STORAGE_SCHEMAS[this.options.variant].locale.encode(locale));
  }

  #writePendingLocale(permit: WritePermit): void {
    if (this.#pendingLocale === undefined) return;
    permit.assertActive();
    this.options.storage.setItem('lang', this.#pendingLocale);
    permit.assertActive();
    this.#pendingLocale = undefined;
  }

  /** A burst of changes costs one save. */
  #scheduleSave(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.#saveQuietly(() => this.flushCaptured()), SAVE_DELAY);
  }

  readonly #saveBeforeLeaving = () => this.#saveQuietly(() => this.flush());

  /** Nobody is there to hear of a failure: `state` tells it, and what is unsaved stays for the next time. */
  #saveQuietly(save: () => void): void {
    if (this.#writer.state.phase !== 'running') return;
    try {
      save();
    } catch (error) {
      this.#error = error;
    }
  }

  #stop(): void {
    clearTimeout(this.#timer);
    this.options.page.removeEventListener('pagehide', this.#saveBeforeLeaving);
    for (const { stopWatching } of this.#bindings.values()) stopWatching?.();
  }

  #noteFailure(binding: SnapshotBinding, error: unknown): void {
    if (!this.#isCurrent(binding)) return;
    binding.failure = { error };
    this.#error = error;
  }

  #forgetError(): void {
    if (!this.state.isUnsaved) this.#error = undefined;
  }

  #hasInProfile(id: SnapshotId): boolean {
    const ids: readonly SnapshotId[] = PROFILES[this.options.profile ?? 'application'];
    return ids.includes(id);
  }

  #isCurrent(binding: SnapshotBinding): boolean {
    return this.#bindings.get(binding.id) === binding;
  }

  #refuseWhileReading(): void {
    if (this.#isReading) throw new ApplicationSdkStorageError('LEGACY_REENTRANT_LIFECYCLE');
  }
}
