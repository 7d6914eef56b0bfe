/*
 * Holds the coordinator's two flags, both false at first; mobx-state-tree lets outside code change
 * them only through the actions.
 */
import { types } from 'mobx-state-tree';

export const CallMediaCoordinatorState = types
  .model('CallMediaCoordinatorState', { isRunning: false, isCallStartInProgress: false })
  .actions((self) => ({
    start() {
      self.isRunning = true;
    },
    stop() {
      self.isRunning = false;
    },
    setCallStartInProgress(isInProgress: boolean) {
      self.isCallStartInProgress = isInProgress;
    },
  }));
