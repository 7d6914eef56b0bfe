/*
 * Keeps the page's record of the notifications it has shown, and passes the user's clicks and
 * closings on to it. A ticket goes in first through addTicket, then add turns the browser's
 * notification into a frozen handle, provided that the ticket is still the current one of its tag.
 * Events come in through receive, which drops data that doesn't match the current ticket. The
 * generation symbol changes with advance and invalidate, so that a caller can compare it before
 * and after a wait.
 */
import { collectErrors, throwAggregate } from '../../application/facade/collectErrors';
import type { NotificationHandle } from '../../page/pagePieces';
import { isNotificationEventData, type NotificationEventData } from './protocol';

type Callback = (handle: NotificationHandle) => void;
type Shown = {
  handle: NotificationHandle;
  native: Pick<Notification, 'close'>;
  ticket: NotificationEventData;
  callbacks: Set<Callback>;
};

/**
 * Without a ticket for the tag, `a` is undefined and its id can't equal a string, so the answer is
 * no.
 */
const isSame = (a: NotificationEventData | undefined, b: NotificationEventData) =>
  a?.id === b.id && a.nonce === b.nonce;

/** The notifications that this page has shown. Of each tag only the newest is on the screen, and stands for all. */
export function createNotificationRegistry(isLive: () => boolean) {
  const tickets = new Map<string, NotificationEventData>();
  const live = new Set<Shown>();
  // Not emptied when a notification goes: closing an old handle again does nothing, while a handle
  // from elsewhere throws in find.
  const byHandle = new WeakMap<NotificationHandle, Shown>();
  let generation = Symbol('notifications');

  const withTag = (tag: string) => [...live].filter(({ handle }) => handle.tag === tag);
  const matches = (data: unknown) => isNotificationEventData(data) && isSame(tickets.get(data.tag), data);

  function drop(shown: Shown): void {
    live.delete(shown);
    // A newer notification may have taken the tag over. Its ticket must stay when the older one is
    // dropped.
    if (tickets.get(shown.handle.tag) === shown.ticket) tickets.delete(shown.handle.tag);
  }

  function closeShown(shown: Shown | undefined): void {
    if (!shown || !live.has(shown)) return;
    // Dropped first, so that no record is left if the native close throws.
    drop(shown);
    shown.native.close();
  }

  function find(handle: NotificationHandle): Shown {
    const shown = byHandle.get(handle);
    if (!shown) throw new Error('Notification handle belongs to another owner');
    return shown;
  }

  const advance = () => void (generation = Symbol('notifications'));

  function invalidate(): void {
    advance();
    tickets.clear();
    live.clear();
  }

  return {
    matches,
    advance,
    invalidate,
    getGeneration: () => generation,
    count: () => live.size,
    getCountByTag: (tag: string) => withTag(tag).length,
    addTicket: (ticket: NotificationEventData) => void tickets.set(ticket.tag, ticket),

    /** Nothing for one that was closed meanwhile. */
    add(ticket: NotificationEventData, native: Shown['native']): NotificationHandle | undefined {
      if (!matches(ticket)) return undefined;
      const shown = { handle: Object.freeze({ tag: ticket.tag }), native, ticket, callbacks: new Set<Callback>() };
      live.add(shown);
      byHandle.set(shown.handle, shown);
      return shown.handle;
    },

    receive(data: NotificationEventData, kind: 'click' | 'close'): void {
      if (!matches(data)) return;
      if (kind === 'close') {
        // The ticket may have no live record yet, and then no drop would remove it.
        tickets.delete(data.tag);
        withTag(data.tag).forEach(drop);
        return;
      }
      // The calls are listed before the first one runs, and each checks again at its turn, since
      // an earlier callback may have closed the notification. Errors are reported and don't reach
      // whoever delivered the event.
      const calls = withTag(data.tag).flatMap((shown) =>
        [...shown.callbacks].map((callback) => () => {
          if (live.has(shown) && isLive()) callback(shown.handle);
        }),
      );
      for (const error of collectErrors(calls)) reportError(error);
    },

    onClick(handle: NotificationHandle, callback: Callback): void {
      const shown = find(handle);
      if (live.has(shown) && isLive()) shown.callbacks.add(callback);
    },

    close: (handle: NotificationHandle) => closeShown(find(handle)),
    closeByTag: (tag: string) => closeShown(withTag(tag)[0]),

    clear(): void {
      // Listed before invalidate empties the set. The records go before the closings run, so a
      // failing close leaves nothing behind here.
      const closings = [...live].map(
        ({ native }) =>
          () =>
            native.close(),
      );
      invalidate();
      throwAggregate(collectErrors(closings), 'Notification clear failed');
    },

    /** Forgets those that are no longer on the screen. */
    reconcile(onScreen: readonly NotificationEventData[]): void {
      const tags = onScreen.filter(matches).map(({ tag }) => tag);
      // Compared by tag and not by ticket: older handles stay as long as the newest of their tag
      // is on the screen.
      for (const shown of live) if (!tags.includes(shown.handle.tag)) drop(shown);
    },
  };
}
