/*
 * Turns a recorded call into the texts, flags and callbacks that a view needs. Title and number
 * depend on the viewer, whose fields arrive among the props and are gathered again by the rest
 * parameter. Being an observer, the row is drawn anew when observable data that it reads changes,
 * such as a contact's name or status.
 */
import { useLocale } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';
import type { ComponentType, ReactNode } from 'react';

import type { CallEntryPoints } from '../../calls';
import type { ContactStatus } from '../../contacts';
import { useDurationFormatter } from '../../shared';
import type { CallHistoryItem, Viewer } from '../store/CallHistoryItem';
import { CallTypeIcon } from './CallTypeIcon';

/** What a view of a call is given. An action that isn't possible is absent. */
export type CallHistoryItemViewProps = {
  title: string;
  tooltip: string;
  typeIcon: ReactNode;
  status: ContactStatus;
  formattedDateAndTime: string;
  formattedDuration?: string;
  /** With its server and its PIN, so that it can be called from anywhere. */
  fullNumberToCall: string;
  isDisabled: boolean;
  onClick: () => void;
  remove?: () => void;
  addToContacts?: () => void;
};

export type CallHistoryRowProps = Viewer & {
  callInfo: CallHistoryItem;
  /**
   * Goes to the type icon and nowhere else.
   */
  groupSize?: number;
  isBusyOutgoingCall: boolean;
  callToServer: CallEntryPoints['callToServerByHistoryItem'];
  removeFromHistory?: (id: string) => void;
  /** For a row that stands for its whole group. */
  removeGroupHistory?: (id: string) => void;
  toAddContact?: (contact: { number: string; name: string }) => void;
  ItemCallHistory: ComponentType<CallHistoryItemViewProps>;
};

/**
 * In milliseconds. A call of 999 shows no duration, one of 1000 does.
 */
const SHORTEST_SHOWN_DURATION = 1000;

function formatDateAndTime(time: number, locale: string): string {
  const date = new Date(time);
  // The no-break space keeps date and time on one line.
  return `${date.toLocaleDateString(locale)}\u00A0${date.toLocaleTimeString(locale, { hour: 'numeric', minute: 'numeric' })}`;
}

/** Works out what there is to tell of a call and to do with it, and leaves the drawing to `ItemCallHistory`. */
export const CallHistoryRow = observer(function CallHistoryRow({
  callInfo,
  groupSize,
  isBusyOutgoingCall,
  callToServer,
  removeFromHistory,
  removeGroupHistory,
  toAddContact,
  ItemCallHistory,
  ...viewer
}: CallHistoryRowProps) {
  const locale = useLocale();
  const formatDuration = useDurationFormatter();
  // An entry without a duration counts as 0 and so shows none.
  const { id, pin, isGroupCall, duration = 0 } = callInfo;
  const title = callInfo.getTitle(viewer);
  // Seen from the viewer's server, where `3012#4711` is enough. `fullNumberToCall` passes an empty
  // viewer instead, to keep the server in the number of a single call.
  const numberToCall = callInfo.getNumberToCallWithPin(viewer);
  // The first that isn't empty wins, so the call has some name to go by even without a title.
  const nameCallSource = title || callInfo.getName(viewer) || numberToCall;
  // The group's removal goes first if both are given. Either one gets the id of this row's call.
  const remove = removeGroupHistory ?? removeFromHistory;
  // A group has no single number to save, and a number that is a contact already needs no second
  // entry.
  const canAddToContacts = toAddContact && !isGroupCall && !callInfo.isAvailableContact;

  return (
    <ItemCallHistory
      title={title}
      tooltip={pin ? `${title} pin: ${pin}` : title}
      typeIcon={<CallTypeIcon type={callInfo.type} groupSize={groupSize} />}
      status={callInfo.contactStatus}
      formattedDateAndTime={formatDateAndTime(callInfo.startTime, locale)}
      formattedDuration={duration >= SHORTEST_SHOWN_DURATION ? formatDuration(duration) : undefined}
      fullNumberToCall={isGroupCall ? numberToCall : callInfo.getNumberToCallWithPin({})}
      isDisabled={isBusyOutgoingCall || (!isGroupCall && !numberToCall)}
      onClick={() =>
        void callToServer(
          { isGroupCall, numberToCall, groupCallNumbers: callInfo.getGroupCallNumbers() },
          { nameCallSource },
        )
      }
      remove={remove && (() => remove(id))}
      addToContacts={canAddToContacts ? () => toAddContact({ number: numberToCall, name: title }) : undefined}
    />
  );
});
