import type { Page } from '@pelora/desktop';
import type { ShellEvents } from '@pelora/shell-bridge';

/** Tells the page something, with what the channel carries. */
export function sendToPage<C extends keyof ShellEvents>(page: Page, channel: C, ...values: ShellEvents[C]): void {
  page.send(channel, ...values);
}
