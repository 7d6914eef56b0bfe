import type { InvokeDisposer } from '../lifecycle/invokeDisposer';
import type { SuspendHook } from '../lifecycle/Suspension';

/** The application, as far as bindings take part in its life. */
export interface BindingsOwner {
  /** Starting or running, and not suspended. */
  isActive(): boolean;
  invokeDisposer: InvokeDisposer;
  onSuspend(hook: SuspendHook): () => void;
  /** The returned function runs the disposer now instead of at the end. */
  addDisposer(disposer: () => unknown): () => void;
  onStart(callback: () => void | (() => void)): () => void;
  /** For a failure that nobody waits for: it shows in the application's last report. */
  reportError(error: unknown): void;
}
