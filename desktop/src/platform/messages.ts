import type { Unsubscribe } from './events';
import type { Page } from './page';

/** Who sent a message. Check it before anything else: a frame inside a page is a stranger. */
export interface MessageSender {
  readonly page: Page;
  readonly isMainFrame: boolean;
}

/** The shell's end of the channels of every page. They live as long as the process, not with a window. */
export interface PageMessages {
  /** One-way messages (`bridgePort.send`). */
  on(channel: string, listener: (sender: MessageSender, ...values: unknown[]) => void): Unsubscribe;
  /** Requests (`bridgePort.request`). One handler a channel; a request on a channel without one fails. */
  handle(channel: string, handler: (sender: MessageSender, ...values: unknown[]) => unknown): Unsubscribe;
}
