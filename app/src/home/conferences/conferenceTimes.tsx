import { createBlock, useIntervalTicker, useLocale } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { getRemainingTime, msPerSecond } from '@pelora/utils';
import { type ReactNode, useEffect } from 'react';

import { useMessages } from '../../shared';
import { isStartingSoon } from './conferenceEntries';

const block = createBlock('conferences-list');

export function Line({ isGreen = false, children }: { isGreen?: boolean; children: ReactNode }) {
  return <div className={block.element('line', { green: isGreen })}>{children}</div>;
}

/** There is no `remaining` for what is a year or more ahead, and then nothing ticks. */
function useCountdown(time: number) {
  const locale = useLocale();
  const { now, start, stop } = useIntervalTicker({ interval: msPerSecond });
  const remaining = getRemainingTime(time, locale, { now, isOnlyInFuture: true });
  const isCounting = remaining !== undefined;
  useEffect(() => (isCounting ? start() : stop()), [isCounting, start, stop]);
  const formatDate = () => new Date(time).toLocaleString(locale, { dateStyle: 'medium', timeStyle: 'short' });
  return { now, remaining, formatDate };
}

export function ConferenceStartTime({ time }: { time: number }) {
  const formatMessage = useMessages();
  const { now, remaining, formatDate } = useCountdown(time);
  return (
    <Line isGreen={isStartingSoon(time, now)}>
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
