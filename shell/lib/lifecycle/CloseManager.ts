import type { ShellWindow } from '@pelora/desktop';
import { CLOSING_WINDOW, PAGE_ANSWERS_CLOSING, QUIT_APP_REQUESTED } from '@pelora/shell-bridge';

import type { TrustedIpc } from '../createTrustedIpc';
import { sendToPage } from '../sendToPage';

interface Parameters {
  window: ShellWindow;
  ipc: Pick<TrustedIpc, 'onPageMessage'>;
  /** Where a window can't be hidden, one that closes is at most minimised. */
  canHide: () => boolean;
  /** What happens when the page can't decide. */
  quitApp: () => void;
}

/** Of two clicks on the close button, the second may come only when the first has minimised the window. */
const DOUBLE_CLICK_MS = 1000;

/**
 * Lets the page decide whether its window closes, and clean up before it does. The page that ends or reloads holds its
 * unload first, and says when it is done.
 */
export class CloseManager {
  #pendingAction: 'quit' | 'reload' | undefined;
  #hasAnsweringPage = false;
  /** The user wants to quit, and the page, which may stand still, has had no time to answer. */
  #isQuitUnheard = false;
  #closedAt = -Infinity;
  #removals: (() => void)[] = [];
  #letClose = () => {};

  constructor(private readonly parameters: Parameters) {}

  subscribeOnCloseWindow(): void {
    const { window, ipc, canHide, quitApp } = this.parameters;
    const { page } = window;
    const forgetPage = () => {
      this.#hasAnsweringPage = false;
    };
    ipc.onPageMessage(PAGE_ANSWERS_CLOSING, (isAnswering) => {
      this.#hasAnsweringPage = isAnswering === true;
    });
    this.#removals = [
      page.on('start-loading', forgetPage),
      page.on('process-gone', () => {
        forgetPage();
        if (this.#isQuitUnheard) quitApp();
      }),
      page.on('reload-requested', () => {
        this.#pendingAction ??= 'reload';
      }),
      page.on('navigation-start', ({ isMainFrame, isSameDocument }) => {
        // The page let the reload through.
        if (isMainFrame && !isSameDocument && this.#pendingAction === 'reload') this.#pendingAction = undefined;
      }),
    ];
    this.#letClose = window.on('close', (request) => {
      request.prevent();
      // Whoever closes a window that is down already wants to be rid of it.
      const isDown = window.isMinimized() && !canHide();
      const isDoubleClick = performance.now() - this.#closedAt < DOUBLE_CLICK_MS;
      this.#closedAt = performance.now();
      this.#ask(isDown && !isDoubleClick ? QUIT_APP_REQUESTED : CLOSING_WINDOW);
    });
  }

  unsubscribeOnCloseWindow(): void {
    this.#letClose();
    for (const remove of this.#removals.splice(0)) remove();
  }

  /** A menu or the system wants the client to quit. */
  requestQuit(): void {
    this.#ask(QUIT_APP_REQUESTED);
  }

  quitApp(): void {
    const { window } = this.parameters;
    this.#pendingAction = 'quit';
    this.#letClose();
    if (window.page.isDevToolsOpen()) window.page.closeDevTools();
    window.close();
  }

  /** The page has cleaned up. */
  completeUnload(): void {
    const { window } = this.parameters;
    const action = this.#pendingAction;
    this.#pendingAction = undefined;
    if (window.isDestroyed() || window.page.isDestroyed()) return;
    if (action === 'reload') window.page.reload();
    if (action === 'quit') window.close();
  }

  /** A page that has failed to load, has crashed or stands still at its start would never answer. */
  #ask(channel: typeof CLOSING_WINDOW | typeof QUIT_APP_REQUESTED): void {
    const { window, quitApp } = this.parameters;
    if (!this.#hasAnsweringPage) {
      quitApp();
      return;
    }
    sendToPage(window.page, channel);
    if (channel === QUIT_APP_REQUESTED) this.#awaitHearing();
  }

  #awaitHearing(): void {
    this.#isQuitUnheard = true;
    const heard = () => {
      this.#isQuitUnheard = false;
    };
    // The page takes its orders in turn, and needs a moment to answer. One that ends before then never does.
    const letAnswer = () => new Promise((resolve) => void setTimeout(resolve, 1000));
    this.parameters.window.page.run(letAnswer, []).then(heard, () => {});
  }
}
