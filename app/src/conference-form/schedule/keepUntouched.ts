import { msPerMinute } from '@pelora/utils';

import type { ConferenceSchedule, LoadedSchedule } from './values';

type Form = {
  /** What the form showed at first. */
  before: ConferenceSchedule;
  /** By the user, wherever the passing time has moved it since. */
  chosen: ConferenceSchedule;
  shown: ConferenceSchedule;
};

const isOver = ({ timestamp = 0, duration }: LoadedSchedule) =>
  timestamp + Number(duration) * msPerMinute <= Date.now();

/**
 * The form shows dates that have passed as the next possible ones, and a long duration as the longest that it takes. Sent
 * back, they would move a running series or meeting: what the user hasn't touched stays as it was loaded. What comes into
 * force only now is taken as it is shown, and so is the start of a single meeting that is over: it would never begin again.
 */
export function keepUntouched(loaded: LoadedSchedule, { before, chosen, shown }: Form): ConferenceSchedule {
  const isStarting = shown.isEnableSchedule && !loaded.isEnableSchedule;
  const isRepeating = isStarting || (shown.repeat.isRepeatEnabled && !loaded.repeat.isRepeatEnabled);
  const isEnding = isRepeating || (shown.repeat.endType !== 'forever' && loaded.repeat.endType === 'forever');

  const isPlannedAnew = isRepeating || (shown.isEnableSchedule && !shown.repeat.isRepeatEnabled && isOver(loaded));
  const isStartKept = !isPlannedAnew && chosen.timestamp === before.timestamp;
  const isDurationKept = !isStarting && chosen.duration === before.duration;
  const isEndKept = !isEnding && chosen.repeat.endDate === before.repeat.endDate;
  return {
    ...shown,
    timestamp: (isStartKept && loaded.timestamp) || shown.timestamp,
    duration: isDurationKept ? loaded.duration : shown.duration,
    repeat: { ...shown.repeat, endDate: (isEndKept && loaded.repeat.endDate) || shown.repeat.endDate },
  };
}
