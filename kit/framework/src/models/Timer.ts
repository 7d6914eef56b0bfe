/*
 * Measures elapsed time as the difference of two stored clock readings, so the result moves only
 * when a tick writes `timestamp`. Each tick schedules the next, and `pendingTick` tells whether
 * such a chain is running.
 */
import { types } from 'mobx-state-tree';

import { resolveSetter } from '../tree/setters';

const TICK_MS = 1000;

/** Tells how long something has been going on; its time moves once a second while it runs. */
export const Timer = types
  .model('Timer', { timestamp: 0, startedAt: 0 })
  .views((self) => ({
    get isNotStarted() {
      return self.startedAt === 0;
    },
    get elapsedMs() {
      return self.startedAt === 0 ? 0 : self.timestamp - self.startedAt;
    },
  }))
  .actions((self) => ({ setTimestamp: resolveSetter(self)('timestamp') }))
  .actions((self) => {
    let pendingTick: ReturnType<typeof setTimeout> | undefined;

    function tick() {
      // Goes through an action, because a timeout callback runs outside the action that scheduled
      // it.
      self.setTimestamp(Date.now());
      pendingTick = setTimeout(tick, TICK_MS);
    }
    function stopTimer() {
      if (pendingTick === undefined) return;
      clearTimeout(pendingTick);
      pendingTick = undefined;
      // Zero stands for not started, so `elapsedMs` reads 0 whatever `timestamp` still holds.
      self.startedAt = 0;
    }
    return {
      startTimer() {
        if (pendingTick !== undefined) return;
        const now = Date.now();
        self.timestamp = now;
        self.startedAt = now;
        pendingTick = setTimeout(tick, TICK_MS);
      },
      stopTimer,
      beforeDestroy: stopTimer,
    };
  });
