/** How a long-lived object of the page takes part in the application's life. Each call returns its own undoing. */
export interface Lifecycle {
  onStart(callback: () => void | (() => void)): () => void;
  /** Ends run after all shutdown callbacks. They begin together, the oldest first: none waits for another. */
  own(disposer: () => unknown): () => void;
  /**
   * For an end that has to come in order, say that of a call: one after another, the oldest first. If one fails, the
   * application stays until `shutdown` is called again.
   */
  onShutdown(callback: (reason: string) => unknown, options?: { order?: 'ordinary' | 'last' }): () => void;
  /** Runs at once within `shutdown`, so also while the page goes away. */
  onShutdownSync(callback: () => unknown): () => void;
  onSuspend(handlers: { suspend(): unknown; resume(): unknown; commit?(): void }): () => void;
}

/** One construction under way: what it owns is released again when it fails. */
export interface Reservation {
  own<T>(value: T, cleanup?: (this: T) => unknown): T;
  checkpoint(): void;
  settle(result: { kind: 'success' } | { kind: 'failure'; error: unknown }): void;
}
