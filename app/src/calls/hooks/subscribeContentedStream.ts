/*
 * Turns five API and call events into two commands on the remote media: one event makes the
 * contented stream available, the other four make it unavailable. The subscriptions are attached
 * in one go, and the returned function detaches them together.
 */
import { runCleanups } from '@pelora/async';

const NOT_AVAILABLE_EVENTS = [
  'api:contented-stream:not-available',
  'api:enter-room',
  'call:failed',
  'call:ended',
] as const;

type EventName = 'api:contented-stream:available' | (typeof NOT_AVAILABLE_EVENTS)[number];
type Events = { on(name: EventName, handler: () => void): () => void };
type RemoteMedia = Record<'setAvailableContentedStream' | 'setNotAvailableContentedStream', () => unknown>;

/** Tells the remote media whether somebody presents. They take no commands once the application ends: see `isActive`. */
export function subscribeContentedStream(events: Events, remoteMedia: RemoteMedia, isActive = () => true): () => void {
  const removers: (() => void)[] = [];
  let isDisposed = false;
  const subscribe = (name: EventName, command: keyof RemoteMedia) =>
    removers.unshift(
      events.on(name, () => {
        // The flag also silences a handler whose remover has failed.
        if (!isDisposed && isActive()) remoteMedia[command]();
      }),
    );
  const dispose = () => {
    isDisposed = true;
    // The list is emptied before the removers run, so a second dispose finds nothing to remove
    // twice.
    runCleanups(removers.splice(0), 'Unable to remove remote media subscriptions');
  };

  try {
    subscribe('api:contented-stream:available', 'setAvailableContentedStream');
    for (const name of NOT_AVAILABLE_EVENTS) subscribe(name, 'setNotAvailableContentedStream');
  } catch (error) {
    // Subscriptions attached before the failing one are taken back, so a throw leaves no
    // half-attached set.
    try {
      dispose();
    } catch (removalError) {
      throw new AggregateError([error, removalError], 'Unable to attach remote media subscriptions', {
        cause: removalError,
      });
    }
    throw error;
  }
  return dispose;
}
