/*
 * Keeps whether the user's request stands and how much time it had left, and makes a synced model
 * of that. A new state replaces the old one whole and sets the timer going afresh, so time left is
 * judged by comparing the stored number with the timer.
 */
import { createSyncedDataModelWithProgress, Timer } from '@pelora/framework';
import { destroy, type Instance, types } from 'mobx-state-tree';

/** `countDownMs` is the time that was left when the request began or was loaded. */
export type RequestWordState = { isActive: false } | { isActive: true; countDownMs: number };

const RequestWordData = types
  .model('RequestWordData', { state: types.frozen<RequestWordState>({ isActive: false }) })
  .volatile(() => ({ timer: Timer.create() }))
  .views((self) => ({
    get isActive() {
      return self.state.isActive;
    },
    get countDownMs() {
      return self.state.isActive ? self.state.countDownMs : undefined;
    },
    // With 120000 ms stored, this turns true when the timer has reached 120000. It is also true
    // while nothing is active, so a caller that waits for the end must check `isActive` too.
    get isCountDownCompleted() {
      return !self.state.isActive || self.state.countDownMs <= self.timer.elapsedMs;
    },
  }))
  .actions((self) => {
    function fill(state: RequestWordState) {
      self.state = state;
      self.timer.stopTimer();
      if (state.isActive) self.timer.startTimer();
    }
    // The timer is volatile and so no child of the tree: it has to be destroyed by hand along with
    // the model.
    return { fill, deactivate: () => fill({ isActive: false }), beforeDestroy: () => destroy(self.timer) };
  });

export const RequestWordModel = createSyncedDataModelWithProgress(RequestWordData);

export type RequestWordInstance = Instance<typeof RequestWordModel>;
