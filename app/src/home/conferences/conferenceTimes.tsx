/*
 * Writes the lines that tell when a conference starts or stops. Both use one countdown hook, which
 * listens to a shared tick of seconds and yields the rounded time left, its text and a formatter
 * for the date. If there is no text for the time left, the line gives the date itself.
 */
import { createBlock, useLocale } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { getRemainingTime, msPerMinute, msPerSecond } from '@pelora/utils';
import { type ReactNode, useSyncExternalStore } from 'react';

import { useMessages, watchSeconds } from '../../shared';
import { isStartingSoon } from './conferenceEntries';

const block = createBlock('conferences-list');

export function Line({ isGreen = false, children }: { isGreen?: boolean; children: ReactNode }) {
  return <div className={block.element('line', { green: isGreen })}>{children}</div>;
}

/** Only as exact as the text, which a hidden window would else draw anew every second. */
function getTimeLeft(time: number): number {
  const left = time - Date.now();
  // With 179,500 ms left the step is a minute and the result 120,000; with 59,500 ms it is a
  // second and the result 59,000.
  const step = Math.abs(left) < msPerMinute ? msPerSecond : msPerMinute;
  return Math.trunc(left / step) * step;
}

/** There is no `remaining` for what is a year or more ahead. */
function useCountdown(time: number) {
  const locale = useLocale();
  // The snapshot is a plain number, so React skips the render while the rounded value is the same.
  const left = useSyncExternalStore(watchSeconds, () => getTimeLeft(time));
  // The value is already a distance, hence a now of 0.
  const remaining = getRemainingTime(left, locale, { now: 0, isOnlyInFuture: true });
  // A function, so the date is formatted just when it is shown.
  const formatDate = () => new Date(time).toLocaleString(locale, { dateStyle: 'medium', timeStyle: 'short' });
  return { left, remaining, formatDate };
}

export function ConferenceStartTime({ time }: { time: number }) {
  const formatMessage = useMessages();
  const { left, remaining, formatDate } = useCountdown(time);
  return (
    <Line isGreen={isStartingSoon(left)}>
      {remaining === undefined
        ? formatMessage(texts.beginningIs, { date: formatDate() })
        : formatMessage(texts.timeBeforeTheStart, { timeBeforeStart: remaining })}
    </Line>
  );
}

export function ConferenceStopTime({ time }: { time: number }) {
  const formatMessage = useMessages();
  const { remaining, formatDate } = useCountdown(time);
  return (
    <Line>
      {remaining === undefined
        ? formatMessage(texts.stoppingIs, { date: formatDate() })
        : formatMessage(texts.timeBeforeTheStop, { date: remaining })}
    </Line>
  );
}
