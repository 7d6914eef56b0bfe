/** Outcome of checking a value that came from outside. */
export type Validation<T> =
  { status: 'valid'; value: T } | { status: 'invalid'; issues: { path: string; reason: string }[] };

/** Settings as the page's stores see them; `Id` names one stored preference. */
export interface StorageFacade<Id extends string = string> {
  read(id: Id): unknown;
  readLegacy(id: Id): unknown;
  write(id: Id, value: unknown, context?: unknown): void;
  bindSnapshot(id: Id, read: () => unknown, context?: unknown): () => void;
  flush(): Promise<void>;
  readonly hasUnsavedChanges: boolean;
  readonly state: { phase: string; error?: Error };
}

export interface StorageOwner<Id extends string = string> {
  start(): Promise<void>;
  captureAndFreeze(): void;
  journalSync(): void;
  flush(): Promise<void>;
  resume(): void;
  close(): void | Promise<void>;
  facade: StorageFacade<Id>;
}

/** Keeps passwords apart from the settings that name them. Answers at once, also while the page goes away. */
export interface CredentialStore {
  set(key: string, password: string): void;
  get(key: string): string | undefined;
  remove(key: string): void;
  keys(): string[];
}
