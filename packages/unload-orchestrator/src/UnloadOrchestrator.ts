import { createDebugLogger } from '@pelora/features';

const debug = createDebugLogger('@pelora/unload-orchestrator');

type CloseHandler = () => Promise<unknown>;

export interface CloseHandlerOptions {
  /** The user is asked before anything is closed. */
  isNeedShowQuestion?: boolean;
  /** One handler at most can be the last. */
  order?: 'any' | 'last';
}

export interface UnloadOrchestratorOptions {
  showNotification(): Promise<unknown>;
  hideNotification?(): void;
  /** Called once all handlers have run. From then on the page may unload. */
  closeApp(): void;
  /** A browser asks the user by itself and waits for no handler. */
  mode?: 'desktop' | 'browser';
}

/** Holds the page's unload while there are handlers, runs them one after another, and then lets the page go. */
export class UnloadOrchestrator {
  private handlers: ({ callback: CloseHandler } & CloseHandlerOptions)[] = [];
  private closePromise?: Promise<void>;
  /** A close under way stops at its next step once this has moved. */
  private closeVersion = 0;
  private isClosed = false;

  constructor(private readonly options: UnloadOrchestratorOptions) {
    this.subscribe();
  }

  on(callback: CloseHandler, { isNeedShowQuestion = false, order }: CloseHandlerOptions = {}): void {
    if (order === 'last' && this.handlers.some((handler) => handler.order === 'last')) {
      throw new Error('Handler with Last order already exist');
    }
    this.handlers.push({ callback, isNeedShowQuestion, order });
    this.isClosed = false;
    this.subscribe();
  }

  off(callback: CloseHandler): void {
    const wasQuestionNeeded = this.isQuestionNeeded;
    this.handlers = this.handlers.filter((handler) => handler.callback !== callback);
    if (wasQuestionNeeded && !this.isQuestionNeeded) this.withdrawQuestion();
  }

  offAll(): void {
    window.removeEventListener('beforeunload', this.handleBeforeUnload);
    this.handlers = [];
    this.closeVersion += 1;
    this.closePromise = undefined;
    this.withdrawQuestion();
  }

  /** All callers await the same close. */
  async close(): Promise<void> {
    if (!this.closePromise && !this.isClosed) {
      const version = this.closeVersion;
      const closing: Promise<void> = Promise.resolve()
        .then(() => this.runClose(() => version === this.closeVersion))
        .finally(() => {
          if (this.closePromise === closing) this.closePromise = undefined;
        });
      this.closePromise = closing;
    }
    await this.closePromise;
  }

  private get isQuestionNeeded(): boolean {
    return this.handlers.some(({ isNeedShowQuestion }) => isNeedShowQuestion);
  }

  private subscribe(): void {
    window.addEventListener('beforeunload', this.handleBeforeUnload);
  }

  private readonly handleBeforeUnload = (event: BeforeUnloadEvent): void => {
    const isBrowser = this.options.mode === 'browser';
    if (this.handlers.length === 0 || (isBrowser && !this.isQuestionNeeded)) return;
    event.preventDefault();
    event.returnValue = 'Are you sure you want to exit?';
    if (!isBrowser) this.close().catch((error: unknown) => debug('closeApp', 'error:', error));
  };

  private async runClose(isWanted: () => boolean): Promise<void> {
    if (isWanted() && this.isQuestionNeeded) await this.options.showNotification();

    const inOrder = this.handlers.toSorted((a, b) => Number(a.order === 'last') - Number(b.order === 'last'));
    for (const { callback } of inOrder) {
      if (!isWanted()) return;
      try {
        await callback();
      } catch (error) {
        debug('callback', 'error:', error);
      }
    }
    if (!isWanted()) return;

    this.isClosed = true;
    this.offAll();
    try {
      this.options.closeApp();
    } catch (error) {
      this.isClosed = false;
      throw error;
    }
  }

  private withdrawQuestion(): void {
    try {
      this.options.hideNotification?.();
    } catch (error) {
      debug('hideNotification', 'error:', error);
    }
  }
}
