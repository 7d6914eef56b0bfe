/*
 * Draws one row of the conferences list: avatar, number and description, a line of state, and the
 * buttons and menu that suit the role. The state is worked out from the entry and the clock, and
 * the choice of button from the entry and the role. Clicks go out through the shared row actions,
 * so a row keeps no conference data of its own. A row that has just been made scrolls itself into
 * view, is marked for a while and reports that it was shown.
 */
import { CircularProgress, IconButton, ListItem, useLocale, UserAvatar, useTimedFlag } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { getInitialsFromName } from '@pelora/utils';
import { useEffect, useMemo, useRef, useState } from 'react';

import { useMessages } from '../../shared';
import type { ConferenceEntry } from '../contracts';
import { futureStopTime, getRowButton, scheduledStartTime } from './conferenceEntries';
import { ModeratorConferenceMenu, ParticipantConferenceMenu } from './conferenceMenus';
import { ConferenceStartTime, ConferenceStopTime, Line } from './conferenceTimes';
import type { RowProps } from './useRowActions';

function ParticipantsCount({ total = 0, isGreen }: { total?: number; isGreen?: boolean }) {
  const formatMessage = useMessages();
  // Picks the grammatical form for the number in the current language: in English 1 gives "one",
  // while 0 and 5 give "other".
  const pluralRule = new Intl.PluralRules(useLocale()).select(total);
  return <Line isGreen={isGreen}>{formatMessage(texts.conferenceParticipantsInfoCount, { total, pluralRule })}</Line>;
}

/** Read once for each answer of the server: a countdown that has run out stays at zero until the entry changes. */
function readTimes(entry: ConferenceEntry) {
  // Both times are judged against the same instant.
  const now = Date.now();
  return { startTime: scheduledStartTime(entry, now), stopTime: futureStopTime(entry, now) };
}

function ConferenceState({ entry }: Pick<RowProps, 'entry'>) {
  const formatMessage = useMessages();
  // Tied to the identity of the entry. The store keeps its old data when an answer is equal, so
  // such a poll does not read the clock again here.
  const { startTime, stopTime } = useMemo(() => readTimes(entry), [entry]);
  // The participants may be absent: online then counts as 0, and total falls to the default of
  // ParticipantsCount.
  const { total, online = 0 } = entry.participants ?? {};
  // Defined for a temporary, inactive conference with a date still ahead. Nobody is expected
  // online yet, so the total is shown instead of those present.
  if (startTime !== undefined) {
    return (
      <>
        <ParticipantsCount total={total} />
        <ConferenceStartTime time={startTime} />
      </>
    );
  }
  return (
    <>
      {entry.active ? (
        <ParticipantsCount total={online} isGreen={online > 0} />
      ) : (
        <Line>{formatMessage(texts.itHasBeenStopped)}</Line>
      )}
      {stopTime !== undefined && <ConferenceStopTime time={stopTime} />}
    </>
  );
}

function ActionCall({ entry, actions }: RowProps) {
  const formatMessage = useMessages();
  return (
    <IconButton
      size="medium"
      color="blue"
      icon={entry.active ? 'call' : 'phone_disabled'}
      title={formatMessage(texts.call)}
      disabled={!entry.active}
      onClick={() => actions.call(entry)}
    />
  );
}

function ActionStartConference({ entry, actions }: RowProps) {
  const formatMessage = useMessages();
  const [isBusy, setIsBusy] = useState(false);
  const start = () => {
    setIsBusy(true);
    // Runs after a failure as well, or the button would stay disabled with its loader.
    void actions.start(entry).finally(() => setIsBusy(false));
  };
  return (
    <IconButton
      size="medium"
      color="blue"
      icon="play_arrow"
      title={formatMessage(texts.startConference)}
      disabled={isBusy}
      loader={isBusy && <CircularProgress active size="small" alignment="center" />}
      onClick={start}
    />
  );
}

const MARK_DURATION = 3000;

type ConferenceListItemProps = RowProps & {
  isModerator: boolean;
  /** Has just been made, and may be out of sight. */
  isNew: boolean;
  onShown: () => void;
};

export function ConferenceListItem({ isModerator, isNew, onShown, ...row }: ConferenceListItemProps) {
  const { entry } = row;
  const ref = useRef<HTMLLIElement>(null);
  const [isMarked, mark] = useTimedFlag(false, MARK_DURATION);
  // Calling onShown makes the parent drop isNew, and the next run returns at the first line. The
  // mark has its own timer and therefore outlasts isNew. The parent passes a new onShown with each
  // of its renders, so the effect runs often and relies on that early return.
  useEffect(() => {
    if (!isNew) return;
    ref.current?.scrollIntoView({ block: 'center' });
    mark();
    onShown();
  }, [isNew, mark, onShown]);
  const title = `(${entry.number}) ${entry.description}`;
  // Undefined for a temporary conference that still waits for its schedule, and the row then has
  // just its menu.
  const button = getRowButton(entry, isModerator);
  return (
    <ListItem
      ref={ref}
      readonly
      spacious
      marked={isMarked}
      selected={isMarked}
      graphic={<UserAvatar>{getInitialsFromName(entry.description)}</UserAvatar>}
      secondaryText={<ConferenceState entry={entry} />}
      meta={
        <>
          {button === 'call' && <ActionCall {...row} />}
          {button === 'start' && <ActionStartConference {...row} />}
          {isModerator ? <ModeratorConferenceMenu {...row} /> : <ParticipantConferenceMenu {...row} />}
        </>
      }
    >
      <div className="conferences-list__name" title={title}>
        {title}
      </div>
    </ListItem>
  );
}
