/*
 * Watches the waiting room and tells the PIN sender whether the page may send its PIN there. The
 * conference and the PIN sit in one observable box, which the status reaction, the sender and the
 * public state read. Emptying that box makes the connection unavailable for good, as nothing here
 * fills it again. One observation runs at a time, and an error ends it.
 */
import { throwErrors } from '@pelora/async';
import { observable, reaction, runInAction } from 'mobx';

import { collectErrors } from '../../application/facade/collectErrors';
import type { PurgatoryAutoConnectionModule } from '../../application/facade/variantModules';
import { runPurgatoryPinSender, type RoomStatus } from './runPurgatoryPinSender';

type Settings = { conference?: string; pin?: string };

/** Passes the waiting room of the conference that the page was opened for. The PIN goes to no other one. */
export function createPurgatoryAutoConnection(initial: Settings): PurgatoryAutoConnectionModule {
  const settings = observable.box(initial, { deep: false });
  const forgetPin = () => runInAction(() => settings.set({}));
  const isAvailable = () => Boolean(settings.get().conference && settings.get().pin);
  let current: (() => void) | undefined;
  let isDestroyed = false;

  return {
    state: Object.freeze({
      get isAvailableAutoConnectionPurgatory() {
        return isAvailable();
      },
    }),

    observe(sources, onError) {
      if (isDestroyed || current) throw new Error('Purgatory auto connection is unavailable or already connected');
      let end: (() => void) | undefined;
      // If dispose throws, `current` stays set and a new observe is refused until a later stop
      // succeeds.
      const stop = () => {
        end?.();
        sender.dispose();
        if (current === stop) current = undefined;
      };
      const fail = (error: unknown) => {
        try {
          // Joins the first error with those of stopping, so that onError is called once with
          // both.
          throwErrors([error, ...collectErrors([stop])], 'Purgatory auto connection failed');
        } catch (joined) {
          onError(joined);
        }
      };
      const sender = runPurgatoryPinSender({
        requestTone: (character) => sources.requestTone(character),
        hasCallActive: () => sources.hasCallActive(),
        getPin: () => settings.get().pin,
        forgetPin,
        onError: fail,
      });
      // For a page opened for 3002, room 3002 gives 'eligible' while there is a PIN, room 3003
      // gives 'mismatch', and no room gives 'waiting'. Once the settings are emptied it is always
      // 'waiting'.
      const getStatus = (): RoomStatus => {
        const { conference } = settings.get();
        if (!sources.hasPurgatoryRoom() || !conference) return 'waiting';
        if (sources.getConference() !== conference) return 'mismatch';
        return isAvailable() ? 'eligible' : 'waiting';
      };
      current = stop;
      // Firing at once passes undefined as the previous status, which marks the first update for
      // the sender.
      end = reaction(getStatus, (status, previous) => sender.updateRoom(status, previous === undefined), {
        name: 'Purgatory auto connection',
        fireImmediately: true,
        onError: fail,
      });
      // That first run may already have failed and called stop, at a time when `end` was not
      // assigned yet.
      if (current !== stop) end();
      return stop;
    },

    destroy() {
      // Refuses new observations before the current one is stopped; the settings are emptied last.
      isDestroyed = true;
      current?.();
      forgetPin();
    },
  };
}
