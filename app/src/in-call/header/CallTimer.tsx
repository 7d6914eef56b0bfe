/*
 * Draws the elapsed time of a call and, close to a planned stop, the time left. A `Timer` created
 * per mounted component supplies the current time, and both figures are computed from that one
 * reading, so they can't disagree within a redraw.
 */
import { Timer } from '@pelora/framework';
import { messagesDescriptors as texts } from '@pelora/translations';
import { getRemainingTime } from '@pelora/utils';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';

import { useMessages } from '../../shared';
import { getConnection, type OfConnection } from '../stores';
import { formatElapsed, isNearStop } from './callTexts';

/** How long the call has lasted, and for a moderator near its end how long is left. A tick redraws nothing else. */
export const CallTimer = observer(function CallTimer({ stores, kind }: OfConnection) {
  const formatMessage = useMessages();
  // The initializer runs once per mount, so redraws keep the same timer. The effect starts it and
  // stops it on unmount.
  const [timer] = useState(() => Timer.create({ timestamp: Date.now() }));
  useEffect(() => {
    timer.startTimer();
    return timer.stopTimer;
  }, [timer]);

  const { state } = getConnection(stores, kind);
  const { userConferenceStore: conference, profileStore, intlStore } = stores;
  const now = timer.timestamp;
  // Capped at the last tick. A call that started 400 ms after it, or has no start time yet, shows
  // 0:00:00 and not a negative time.
  const startedAt = Math.min(state.getCallSnapshot().context.startedTimestamp ?? now, now);
  const isWarned = kind === 'user' && conference.hasShutdown() && profileStore.state.hasModerator(state.getRoom());
  // Seconds become milliseconds here. The 0 for everybody else makes `isNearStop` false, which
  // hides the countdown.
  const stopTime = isWarned ? conference.getStopTime() * 1000 : 0;
  const getTimeLeft = () => getRemainingTime(stopTime, intlStore.locale, { isOnlyInFuture: true, now }) ?? '';
  return (
    <span role="timer">
      {`${formatMessage(texts.timeFromStart)} - ${formatElapsed(now - startedAt)}`}
      {isNearStop(stopTime, now) && (
        <>
          {' / '}
          <span className="call-header__time-left">
            {formatMessage(texts.timeBeforeTheStop, { date: getTimeLeft() })}
          </span>
        </>
      )}
    </span>
  );
});
