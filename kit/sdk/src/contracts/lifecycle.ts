/** How a long-lived object of the page takes part in the application's life. Each call returns its own undoing. */
export interface Lifecycle {
  onStart(callback: () => void | (() => void)): () => void;
  own(disposer: () => unknown): () => void;
  onShutdown(callback: (reason: string) => unknown, options?: { order?: 'ordinary' | 'last' }): () => void;
  onShutdownSync(callback: () => unknown): () => void;
  onSuspend(handlers: { suspend(): unknown; resume(): unknown; commit?(): void }): () => void;
}

/** One construction under way: what it owns is released again when it fails. */
export interface Reservation {
  own<T>(value: T, cleanup?: (this: T) => unknown): T;
  checkpoint(): void;
  settle(result: { kind: 'success' } | { kind: 'failure'; error: unknown }): void;
}
