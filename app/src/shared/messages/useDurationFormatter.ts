/*
 * Writes durations with the translated formatter, which fills in each unit first and then the
 * number beside it.
 */
import { type MessageDescriptor, messagesDescriptors } from '@pelora/translations';
import { useCallback } from 'react';

import { useMessages } from './MessagesProvider';

/** Writes a duration, given in ms, in whole minutes and seconds: "2 minutes 5 seconds". */
export function useDurationFormatter(): (duration: number) => string {
  const formatMessage = useMessages();
  return useCallback(
    (duration) => {
      const formatPart = (value: number, unit: MessageDescriptor) =>
        formatMessage(messagesDescriptors.duration, { value, unit: formatMessage(unit, { value }) });
      // Rounded before the split, so 59,600 ms becomes 1 minute 0 seconds and never 60 seconds.
      const total = Math.round(duration / 1000);
      const seconds = formatPart(total % 60, messagesDescriptors.secondsUnit);
      return total < 60 ? seconds : `${formatPart(Math.floor(total / 60), messagesDescriptors.minutesUnit)} ${seconds}`;
    },
    [formatMessage],
  );
}
