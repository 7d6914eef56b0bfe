/*
 * Takes values from `write` and from bound mobx stores, encodes them, keeps them as drafts and
 * commits them after a pause. The start opens the gate, makes sure of an envelope and commits
 * once; only then do the bindings run, since they compare with what is committed. In a commit the
 * envelope is read anew, journals are folded in, and the drafts go on top. `#phase` decides what
 * is allowed: from 'ready' to 'frozen' and back, while nothing leads out of 'closed'. Reads put
 * the drafts over `#committed`, the envelope as this page last saw it.
 */
import { compareStructural as isEqual, reaction } from 'mobx';

import { collectErrors, throwAggregate } from '../../application/facade/collectErrors';
import type { ApplicationVariant } from '../../contracts/variants';
import { putPasswordsBack, takePasswordsOut } from '../../credentials/connectionCredentials';
import { isPreferenceId, STORAGE_SCHEMAS } from '../../preferences/catalogue';
import type { PreferenceId } from '../../preferences/preferenceSchema';
import type { StoragePhase } from '../../storage/LegacyCompatibleStorageOwner';
import { ApplicationSdkStorageError } from '../../storage/storageError';
import { ensure } from '../checks';
import { importLegacyPreferences, type LegacyImportPermit } from '../import/importLegacyPreferences';
import { readLegacyPreference } from '../import/readLegacyPreference';
import { Drafts, type SnapshotBinding } from './Drafts';
import { foldJournals } from './merge';
import { METADATA, PreferencesWriterGate, type PreferencesMetadata, type WritePermit } from './PreferencesWriterGate';
import {
  ENVELOPE,
  getNextRevision,
  isScalarId,
  JOURNAL_PREFIX,
  type PreferencesData,
  type PreferencesEnvelope,
} from './records';
import type { StoragePlatform } from './storagePlatform';
import { StoredRecords } from './StoredRecords';
import { toStorageError } from './toStorageError';

/**
 * Counted from the last change, in milliseconds. Changes that follow each other faster than this
 * put the save off further.
 */
const SAVE_DELAY = 1000;

export interface PreferencesSnapshot {
  revision: number;
  data: PreferencesData;
}

/**
 * The preferences of one name space, which several pages may have open. A page keeps its changes as drafts and commits them
 * to the envelope under a lock. When it has to stop at once, it leaves them in a journal for the next commit of any page.
 * Passwords go to the credential store on their way in, so that no draft, journal or envelope ever holds one.
 */
export class PreferencesEngine {
  readonly gate: PreferencesWriterGate;

  #phase: StoragePhase = 'created';
  #error: ApplicationSdkStorageError | undefined;
  /**
   * Undefined until the first commit of the start, and reads fail until then. It stays after
   * `close`, so reads go on working.
   */
  #committed: PreferencesEnvelope | undefined;
  /**
   * Kept after a failure too: a second call in the same mode gets the same promise, so an engine
   * whose start has failed can't be started again.
   */
  #start: { isExclusive: boolean; promise: Promise<void> } | undefined;
  /**
   * Set only if an exclusive start has found an envelope at revision 0 with no data, receipts or
   * journals. The legacy import is given it.
   */
  #pristineRevision: number | undefined;
  #flushing: Promise<void> | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #unsubscribe: (() => void) | undefined;
  /**
   * `close` drops the bindings and their errors with them. This remembers that one of them held a
   * value that couldn't be encoded.
   */
  #hasRetainedInvalidSnapshot = false;
  #journalSequence = 0;
  /** What this engine has written, and has not seen removed yet. */
  readonly #ownJournals = new Map<string, unknown>();
  readonly #bindings = new Map<PreferenceId, SnapshotBinding>();
  readonly #drafts = new Drafts();
  readonly #records: StoredRecords;

  constructor(
    private readonly variant: ApplicationVariant,
    private readonly namespace: string,
    private readonly platform: StoragePlatform,
  ) {
    this.gate = new PreferencesWriterGate(namespace, variant, platform.preferences, platform.locks);
    this.#records = new StoredRecords(variant, platform);
  }

  get state(): { phase: StoragePhase; error?: ApplicationSdkStorageError } {
    return Object.freeze({ phase: this.#phase, error: this.#error });
  }

  /**
   * A store whose value can't be encoded has no draft for it, but its change would be lost just
   * the same, so it counts.
   */
  get hasUnsavedChanges(): boolean {
    return this.#drafts.size > 0 || this.#hasRetainedInvalidSnapshot || this.#findBindingError() !== undefined;
  }

  start(): Promise<void> {
    return this.#startOnce(false);
  }

  /** Fails unless no other page has the name space open, and keeps them out. */
  startExclusive(): Promise<void> {
    return this.#startOnce(true);
  }

  /**
   * A deep copy of what is committed, without drafts and without passwords put back, so the caller
   * may change it freely.
   */
  readSnapshot(): PreferencesSnapshot {
    const { revision, data } = this.#getCommitted();
    return structuredClone({ revision, data });
  }

  /**
   * A draft wins over the envelope, so a page sees its own change before it is saved. The copy
   * keeps callers from changing either in place.
   */
  read(id: PreferenceId): unknown {
    ensure(isPreferenceId(id), 'UNSUPPORTED_STORAGE_SCHEMA');
    const { data } = this.#getCommitted();
    const value = structuredClone(this.#drafts.get(id) ?? data[id]);
    return id === 'connectionSettings' && value ? putPasswordsBack(value, this.platform.credentials) : value;
  }

  readLegacy(id: PreferenceId): unknown {
    this.#assertOpen();
    this.#getCommitted();
    this.gate.assertActive();
    return readLegacyPreference(this.variant, id, this.platform.preferences);
  }

  /**
   * If a bound scalar store holds the same value already, the draft is tied to that binding, and
   * the commit then updates what the binding takes as saved. A record written here has no binding
   * and replaces the stored one whole, where one from a store is merged by field.
   */
  write(id: PreferenceId, value: unknown, context?: unknown): void {
    this.#assertPhase('ready');
    const encoded = this.#encode(id, value, context);
    const binding = this.#bindings.get(id);
    this.#setDraft(id, encoded, isScalarId(id) && binding?.current === encoded ? binding : undefined, false);
  }

  /**
   * A binding made before the start waits for `#runStart`; while the start is under way none is
   * accepted. Disposing it stops the watching but keeps a draft that it has made.
   */
  bindSnapshot(id: PreferenceId, read: () => unknown, context?: unknown): () => void {
    ensure(isPreferenceId(id), 'UNSUPPORTED_STORAGE_SCHEMA');
    this.#assertPhase('created', 'ready');
    ensure(!this.#bindings.has(id), 'SNAPSHOT_ALREADY_BOUND');
    const binding: SnapshotBinding = { id, read: () => this.#encode(id, read(), context) };
    // Comes before the registration: if the first read throws, the id stays free for another try.
    if (this.#phase === 'ready') this.#startBinding(binding);
    this.#bindings.set(id, binding);
    return () => {
      // A disposer that is called late must not remove a newer binding of the same id.
      if (this.#bindings.get(id) === binding) this.#bindings.delete(id);
      binding.dispose?.();
    };
  }

  /**
   * Callers during a flush share its promise. A refusal comes as a rejection too, never as a
   * throw.
   */
  flush(): Promise<void> {
    if (this.#flushing) return this.#flushing;
    try {
      this.#assertFlushable();
    } catch (error) {
      return Promise.reject(toStorageError(error));
    }
    clearTimeout(this.#timer);
    this.#flushing = this.#flush().finally(() => (this.#flushing = undefined));
    return this.#flushing;
  }

  /** Takes what the stores hold now, and stops watching them. */
  captureAndFreeze(): void {
    // 'frozen' is allowed as well, because `resume` captures once more.
    this.#assertPhase('ready', 'frozen');
    // Set before the drafts are recorded, so that `#setDraft` schedules no save.
    this.#phase = 'frozen';
    this.#stopBindings();
    // All stores are read before a draft is recorded. If one fails, none of the captured values is
    // taken, and the engine stays frozen with the error noted.
    const captured = [...this.#bindings.values()].map((binding) => {
      try {
        return { binding, value: binding.read() };
      } catch (error) {
        throw this.#noteFailure(binding, error);
      }
    });
    for (const { binding, value } of captured) {
      Object.assign(binding, { error: undefined, current: value });
      this.#setDraft(binding.id, value, binding, true);
    }
  }

  /**
   * The envelope is read first, so that the stores are captured against what other pages have
   * saved meanwhile. The bindings start only in 'ready', where their changes schedule a save
   * again.
   */
  resume(): void {
    this.#assertPhase('frozen');
    try {
      this.#refreshCommitted();
      this.captureAndFreeze();
      this.#phase = 'ready';
      for (const binding of this.#bindings.values()) this.#startBinding(binding);
      this.#error = undefined;
      // Drafts recorded while frozen have no timer yet.
      if (this.#drafts.size > 0) this.#scheduleSave();
    } catch (failure) {
      const error = toStorageError(failure);
      // After a `WRITER_` error this page may not write any more. With another one it stays
      // frozen, and `resume` can be called again.
      this.#halt(error, error.code.startsWith('WRITER_') ? 'blocked' : 'frozen');
      throw error;
    }
  }

  /** Needs no lock, so it works while the page goes away. Without drafts it voids this engine's earlier journals. */
  journalSync(): void {
    this.#assertFlushable();
    const generation = this.gate.getGeneration();
    if (this.#drafts.size === 0 && this.#ownJournals.size === 0) return;
    // The journal names the revision it was made against. With no drafts left its data is empty,
    // yet as the newest of this writer it takes the place of the earlier ones.
    const { revision: baseRevision, data } = this.#getCommitted();
    const journal = { formatVersion: 2, generation, baseRevision, ...this.#drafts.toJournal(data) };
    ensure(Number.isSafeInteger(++this.#journalSequence), 'UNSUPPORTED_JOURNAL_SEQUENCE');
    const name = `${JOURNAL_PREFIX}${this.platform.writerId}:${this.#journalSequence}`;
    this.platform.preferences.write(name, journal);
    // Only after the write, so that a journal that failed isn't taken for a stored one.
    this.#ownJournals.set(name, journal);
  }

  importPreparedLegacy(permit: LegacyImportPermit): Promise<PreferencesSnapshot> {
    return importLegacyPreferences({
      namespace: this.namespace,
      pristineRevision: this.#pristineRevision,
      transport: this.platform.preferences,
      records: this.#records,
      gate: this.gate,
      permit,
      target: {
        // The import needs an engine to itself: an exclusive start, nothing unsaved and no bound
        // store that could record a draft beside it.
        assertImportable: () => {
          const isIdle = this.#phase === 'ready' && !this.hasUnsavedChanges && this.#bindings.size === 0;
          ensure(isIdle && this.#start?.isExclusive, 'PREFERENCES_EXCLUSIVE_IMPORT_REQUIRED');
        },
        readLegacy: (id) => this.readLegacy(id),
        // The imported envelope becomes the committed one without another read of the storage.
        publish: (envelope) => {
          this.#committed = envelope;
          return this.readSnapshot();
        },
      },
    });
  }

  /** Drafts stay, and count as unsaved. */
  close(): void {
    if (this.#phase === 'closed') return;
    // Comes first, so that a commit still waiting for the lock fails at `#assertOpen` instead of
    // writing.
    this.#phase = 'closed';
    // Has to be read before the bindings are cleared.
    this.#hasRetainedInvalidSnapshot = this.#findBindingError() !== undefined;
    const errors = collectErrors([
      () => this.#stopBindings(),
      () => this.#bindings.clear(),
      () => this.#unsubscribe?.(),
      () => this.platform.page.removeEventListener('pagehide', this.#journalBeforeLeaving),
      () => this.gate.close(),
    ]);
    throwAggregate(errors, 'Preferences cleanup failed');
  }

  /**
   * `refusal` is false when nothing speaks against the start. Without an earlier start, a phase
   * other than 'created' means that the engine was closed before it began.
   */
  #startOnce(isExclusive: boolean): Promise<void> {
    const refusal = this.#start
      ? this.#start.isExclusive !== isExclusive && 'PREFERENCES_START_MODE_MISMATCH'
      : this.#phase !== 'created' && 'PREFERENCES_CLOSED';
    if (refusal) return Promise.reject(new ApplicationSdkStorageError(refusal));
    this.#start ??= { isExclusive, promise: this.#runStart(isExclusive) };
    return this.#start.promise;
  }

  async #runStart(isExclusive: boolean): Promise<void> {
    this.#phase = 'starting';
    try {
      await this.gate[isExclusive ? 'openExclusive' : 'open']((metadata) => this.#initialize(metadata));
      // Read before the commit, which would fold in the journals and so hide that there were any.
      const { envelope } = this.#records.readEnvelope(this.gate.getGeneration());
      const isEmpty =
        Object.keys(envelope.data).length +
          envelope.appliedJournals.length +
          this.#records.listJournalNames().length ===
        0;
      // Also takes in what vanished pages have left, and sets `#committed`, which the bindings
      // need.
      await this.#commit();
      // `close` may have been called during the wait. Without this check the phase would go back
      // to 'ready'.
      this.#assertOpen();
      if (isExclusive && isEmpty && envelope.revision === 0) this.#pristineRevision = this.#getCommitted().revision;
      this.#phase = 'ready';
      for (const binding of this.#bindings.values()) this.#startBinding(binding);
      this.#unsubscribe = this.platform.preferences.subscribe((name) => this.#handleStorage(name));
      this.platform.page.addEventListener('pagehide', this.#journalBeforeLeaving);
    } catch (failure) {
      const error = toStorageError(failure);
      this.#halt(error, 'blocked');
      this.gate.close();
      throw error;
    }
  }

  #initialize({ generation }: PreferencesMetadata): void {
    this.#assertOpen();
    const { preferences } = this.platform;
    const isNew = preferences.read(ENVELOPE) === undefined;
    // An existing envelope is read only to make the start fail if it is unreadable; `#runStart`
    // reads it again.
    const envelope: PreferencesEnvelope = isNew
      ? { formatVersion: 2, generation, revision: 0, variant: this.variant, data: {}, appliedJournals: [] }
      : this.#records.readEnvelope(generation).envelope;
    this.#records.readJournals(envelope); // nothing is written beside one that can't be read
    if (isNew) preferences.write(ENVELOPE, envelope);
  }

  async #flush(): Promise<void> {
    try {
      await this.#commit();
      this.#error = undefined;
      // A change recorded after the commit had taken the drafts needs a save of its own.
      if (this.#drafts.size > 0 && this.#phase === 'ready') this.#scheduleSave();
    } catch (failure) {
      const error = toStorageError(failure);
      this.#error = error;
      // These codes won't go away by trying again. Others, such as `STORAGE_QUOTA_EXCEEDED`, leave
      // the phase and the drafts as they are, so a later flush can succeed.
      if (/^(UNSUPPORTED_|WRITER_|STORAGE_CONFLICT$)/.test(error.code)) this.#halt(error, 'blocked');
      throw error;
    }
  }

  #commit(): Promise<void> {
    return this.gate.run(this.namespace, 'write', (permit) => this.#records.inOrder(() => this.#commitNow(permit)));
  }

  /** In one go: no draft, journal or report of this page comes between. */
  #commitNow(permit: WritePermit): void {
    // Checked again here, since time has passed while waiting for the lock and the order.
    this.#assertOpen();
    permit.assertActive();
    const { envelope, mustBeRewritten } = this.#records.readEnvelope(permit.generation);
    const journals = this.#records.readJournals(envelope);
    // A copy, because folding and drafts assign into it, and the envelope is still needed
    // unchanged for the comparison below.
    const data = { ...envelope.data };
    // A journal of this engine that is stored as written has its changes in the drafts still.
    // Folding it too would set the drafts against their own result.
    const isInDrafts = (name: string) => isEqual(this.#ownJournals.get(name), journals.get(name)?.stored);
    foldJournals(data, journals, (name) => envelope.appliedJournals.includes(name) || isInDrafts(name));
    this.#drafts.applyTo(data);

    // Receipts are kept for just the journals that are stored now, so those of removed ones drop
    // out.
    const next: PreferencesEnvelope = { ...envelope, formatVersion: 2, data, appliedJournals: [...journals.keys()] };
    // Compared before the revision goes up. A commit that changes nothing writes nothing and keeps
    // the revision.
    if (mustBeRewritten || !isEqual(next, envelope)) {
      next.revision = getNextRevision(envelope);
      this.platform.preferences.write(ENVELOPE, next);
    }
    // Reached only if the write went through. If it throws, drafts and own journals are as before,
    // and the next commit can repeat it all.
    this.#committed = next;
    this.#drafts.markCommitted(data);
    this.#ownJournals.clear();
    // Only now: a journal that outlives a failure here has its receipt, and isn't folded twice.
    for (const [name, { stored }] of journals) this.#records.removeUnchanged(name, stored);
  }

  /** The stores are left alone: what another page saves reaches them at the next start. */
  #handleStorage(name: string | null): void {
    // Journals of other pages are left to the next commit. A null name doesn't say which record
    // has changed, so the envelope is read again.
    if (this.#phase === 'blocked' || (name !== null && name !== METADATA && name !== ENVELOPE)) return;
    try {
      if (name === METADATA) this.gate.assertActive();
      else this.#refreshCommitted();
    } catch (error) {
      this.#halt(toStorageError(error), 'blocked');
    }
  }

  /**
   * Drafts keep their baselines, so a conflict with the new envelope is still found at the commit.
   */
  #refreshCommitted(): void {
    this.#committed = this.#records.readEnvelope(this.gate.getGeneration()).envelope;
  }

  /**
   * Whatever becomes a draft passes through here, from `write` as well as from a binding's `read`.
   */
  #encode(id: PreferenceId, value: unknown, context: unknown): unknown {
    ensure(isPreferenceId(id), 'UNSUPPORTED_STORAGE_SCHEMA');
    const encoded = STORAGE_SCHEMAS[this.variant][id].encode(value, context);
    if (encoded.status === 'invalid') throw new ApplicationSdkStorageError('INVALID_STORAGE_DTO', encoded.issues);
    return id === 'connectionSettings' ? takePasswordsOut(encoded.value, this.platform.credentials) : encoded.value;
  }

  #startBinding(binding: SnapshotBinding): void {
    binding.current = binding.read();
    // Only at the first start. After `resume` the old value stays, so that changes made before
    // still differ from it. With nothing stored the store's own value is taken: if it begins with
    // volume 100 and goes to 30, just that field counts as changed.
    if (binding.previous === undefined) {
      binding.scalarBaseline = this.#getCommitted().data[binding.id];
      binding.previous = binding.scalarBaseline ?? binding.current;
    }
    // What the store begins with is no change, so the immediate first run records nothing unless
    // the value differs by then.
    let recorded = binding.current;
    binding.dispose = reaction(
      () => {
        binding.current = binding.read();
        // Reached only if the read succeeded. A throw goes to `onError`, and the reaction lives
        // on, so the next change of the store can clear the error.
        binding.error = undefined;
        return binding.current;
      },
      (value) => {
        // Compared by structure, since the reaction itself goes by identity and a read may give a
        // new object with the same content.
        if (!isEqual(value, recorded)) this.#setDraft(binding.id, value, binding, true);
        recorded = value;
      },
      // The first run waits for the end of an action that is under way, and the store may have changed by then.
      { fireImmediately: true, onError: (error: unknown) => void this.#noteFailure(binding, error) },
    );
  }

  /**
   * While a journal of this engine may be stored, a change that is taken back keeps its draft. It
   * has to overrule what the journal says.
   */
  #setDraft(id: PreferenceId, value: unknown, source: SnapshotBinding | undefined, isBound: boolean): void {
    const committed = this.#getCommitted().data[id];
    const hasChanged = this.#drafts.record(id, value, {
      source,
      isBound,
      committed,
      mayBeStored: this.#ownJournals.size > 0,
    });
    if (hasChanged && this.#phase === 'ready') this.#scheduleSave();
  }

  #scheduleSave(): void {
    clearTimeout(this.#timer);
    // Nobody is there to hear of a failure: `state` tells it.
    this.#timer = setTimeout(() => void this.flush().catch(() => {}), SAVE_DELAY);
  }

  /** The page may come back, and then goes on as if nothing had been. */
  readonly #journalBeforeLeaving = () => {
    // The phase isn't changed, so the bindings and the timer go on if the page stays.
    if (this.#phase !== 'ready') return;
    try {
      this.journalSync();
    } catch (error) {
      this.#error = toStorageError(error);
    }
  };

  /**
   * The bindings stay registered, so they can still be read for a capture and started again.
   */
  #stopBindings(): void {
    clearTimeout(this.#timer);
    for (const { dispose } of this.#bindings.values()) dispose?.();
  }

  #halt(error: ApplicationSdkStorageError, phase: 'blocked' | 'frozen'): void {
    this.#error = error;
    // A late failure must not reopen an engine that is closed.
    if (this.#phase !== 'closed') this.#phase = phase;
    this.#stopBindings();
  }

  /**
   * Leaves the phase alone, but `#assertFlushable` refuses to save until the store can be read
   * again.
   */
  #noteFailure(binding: SnapshotBinding, failure: unknown): ApplicationSdkStorageError {
    this.#error = binding.error = toStorageError(failure);
    return this.#error;
  }

  #findBindingError(): ApplicationSdkStorageError | undefined {
    return [...this.#bindings.values()].find(({ error }) => error)?.error;
  }

  #getCommitted(): PreferencesEnvelope {
    ensure(this.#committed, 'PREFERENCES_NOT_READY');
    return this.#committed;
  }

  /**
   * One store that can't be encoded holds back the changes of all the others too.
   */
  #assertFlushable(): void {
    this.#assertPhase('ready', 'frozen');
    const error = this.#findBindingError();
    if (error) throw error;
  }

  #assertPhase(...phases: StoragePhase[]): void {
    ensure(phases.includes(this.#phase), 'PREFERENCES_NOT_WRITABLE');
  }

  #assertOpen(): void {
    ensure(this.#phase !== 'closed', 'PREFERENCES_CLOSED');
  }
}
