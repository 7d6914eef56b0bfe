import { Timer } from '@pelora/framework';
import { type Instance, types } from 'mobx-state-tree';

export const EXTEND_TIME_IN_MINUTES = 10;

const MINUTE_MS = 60_000;
const WARNING_MS = 10 * MINUTE_MS;

export type EndTimeSettings = {
  /** In seconds since the epoch; zero for a conference without an end. */
  stopTime: number;
  isShutdown: boolean;
  isModerator: boolean;
  /** The user is in its call, or watches its stream. */
  isConferenceActive: boolean;
};

export const ConferenceEndTimeModel = types
  .model('ConferenceEndTime', {
    stopTime: 0,
    isShutdown: false,
    isModerator: false,
    isConferenceActive: false,
    timer: types.optional(Timer, {}),
  })
  .views((self) => ({
    get stopTimeInMilliseconds() {
      return self.stopTime * 1000;
    },
    get millisecondsToEnd(): number {
      return this.stopTimeInMilliseconds - self.timer.timestamp;
    },
    /** At least 1: the end may be overdue, or this computer's clock ahead of the server's. */
    get minutesToEnd(): number {
      return Math.max(1, Math.ceil(this.millisecondsToEnd / MINUTE_MS));
    },
    get extendedStopTime() {
      return self.stopTime + EXTEND_TIME_IN_MINUTES * 60;
    },
    get isSetStopTime() {
      return self.stopTime > 0;
    },
    /** Also for a while after the end. Later on, more time would still end in the past. */
    get isTimeToExtendStopTime(): boolean {
      return this.isSetStopTime && Math.abs(this.millisecondsToEnd) <= WARNING_MS;
    },
    get isAvailableExtendStopTime(): boolean {
      return self.isModerator && self.isConferenceActive && self.isShutdown && this.isTimeToExtendStopTime;
    },
  }))
  .actions((self) => ({
    afterCreate() {
      self.timer.startTimer();
    },
    setConferenceSettings(settings: EndTimeSettings) {
      Object.assign(self, settings);
    },
  }));

export type ConferenceEndTime = Instance<typeof ConferenceEndTimeModel>;
