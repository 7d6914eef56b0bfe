/*
 * Draws the icon for a history row from the call's type and, where the row stands for more than
 * one call, a badge with their number beside it.
 */
import './CallTypeIcon.css';

import { createBlock, Icon, type IconProps } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';

import { formatBadgeCount, useMessages } from '../../shared';
import type { CallHistoryType } from '../store/CallHistoryItem';

const MADE: IconProps = { icon: 'call_made', color: 'dark-gray' };
const RECEIVED: IconProps = { icon: 'call_received', color: 'dark-gray' };
const MISSED: IconProps = { icon: 'call_missed', color: 'error' };

/**
 * Keyed by `CallHistoryType`, so a new type doesn't compile until it has a look here. A failed
 * incoming call looks like a received one; declined and missed calls share the error colour.
 */
const ICONS: Record<CallHistoryType, IconProps> = {
  SUCCESSFUL_OUTGOING_CALL: MADE,
  FAILED_OUTGOING_CALL: MADE,
  SUCCESSFUL_INCOMING_CALL: RECEIVED,
  FAILED_INCOMING_CALL: RECEIVED,
  DECLINED_INCOMING_CALL: MISSED,
  MISSED_INCOMING_CALL: MISSED,
};

const block = createBlock('call-type-icon');

/** `groupSize` is the number of calls that the row stands for. */
export function CallTypeIcon({ type, groupSize = 1 }: { type: CallHistoryType; groupSize?: number }) {
  const formatMessage = useMessages();
  return (
    <span className={block()}>
      <Icon {...ICONS[type]} />
      {groupSize > 1 && (
        <span title={formatMessage(texts.numberSizeGroup, { size: groupSize })}>{formatBadgeCount(groupSize)}</span>
      )}
    </span>
  );
}
