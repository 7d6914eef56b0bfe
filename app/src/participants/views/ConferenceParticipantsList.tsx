/*
 * Draws the read-only list of a conference, with no commands on its rows. The search supplies a
 * filter text, and each entry of `GROUPS` becomes a section that takes its participants from the
 * store by name. The section filters them and draws a row for each, with icons for the raised
 * hand, the microphone and the camera.
 */
import { Icon, ListItemAvatar, useFormatMessage } from '@pelora/clients-ui';
import { type MessageDescriptor, uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { memo } from 'react';

import type { ParticipantsStoreInstance } from '../list/createParticipantsStore';
import type { ModelParticipant } from '../list/ModelParticipant';
import { describeCamera, describeMicrophone } from './mediaState';
import { PARTICIPANT_SEARCH_FIELDS, ParticipantsGroupSection } from './ParticipantsGroupSection';
import { ParticipantsSearch } from './ParticipantsSearch';
import { ParticipantAvatar, ParticipantName, ParticipantSubheader, row, SpectatorBadge, StreamBadge } from './rowParts';

/**
 * The order here is the order on the screen. Each `list` is a property name of the store, and `as
 * const` keeps the names literal, so that `participantsStore[list]` is typed and a wrong name
 * fails to compile.
 */
const GROUPS = [
  { list: 'requestedWordGroup', title: texts.raisedHand },
  { list: 'spokeLastTimeParticipants', title: texts.talkedInTheLastFifteenSeconds },
  { list: 'onlineModeratorsGroup', title: texts.moderators },
  { list: 'onlineGroup', title: texts.connectedParticipants },
  { list: 'spectatorsGroup', title: texts.spectators },
] as const;

function StateIcon({ icon, color, title }: { icon: string; color: string; title: MessageDescriptor }) {
  const formatMessage = useFormatMessage();
  return (
    <span className={row.element('state', { color })}>
      <Icon icon={icon} size="inherit" title={formatMessage(title)} />
    </span>
  );
}

/**
 * The raised hand is shown whatever the role, while the media icons depend on it.
 */
function ParticipantMediaMeta({ participant }: { participant: ModelParticipant }) {
  // Spectators and those who watch the stream get no microphone or camera icon.
  const hasMedia = !participant.isSpectatorOrWatchingStream;
  return (
    <div className={row.element('controls')}>
      {participant.isRequestedWord && <StateIcon icon="front_hand" color="blue" title={texts.raisedHand} />}
      {hasMedia && <StateIcon {...describeMicrophone(participant)} />}
      {hasMedia && <StateIcon {...describeCamera(participant)} />}
    </div>
  );
}

/**
 * `memo` compares the props by reference, and the row observes nothing itself. It is drawn again
 * for another participant object or a changed `hasCountdown`, not for a change inside the same
 * object.
 */
const ParticipantItem = memo(function ParticipantItem({
  participant,
  hasCountdown,
}: {
  participant: ModelParticipant;
  hasCountdown: boolean;
}) {
  // Only an anonymous participant who is neither shared nor a lecturer goes without the second
  // line.
  const hasSubheader = !participant.isAnonymous || participant.isShared || participant.isLecturer;
  return (
    <ListItemAvatar
      graphic={<ParticipantAvatar participant={participant} status="online" hasCountdown={hasCountdown} />}
      secondaryText={hasSubheader && <ParticipantSubheader participant={participant} />}
      meta={<ParticipantMediaMeta participant={participant} />}
    >
      <ParticipantName name={participant.displayName}>
        {participant.isSpectator && <SpectatorBadge />}
        {participant.isWatchingStream && <StreamBadge />}
      </ParticipantName>
    </ListItemAvatar>
  );
});

/**
 * An observer for each group, so that a change in one list doesn't need the other sections to be
 * drawn again. The countdown is for those who spoke last, the accent for raised hands.
 */
const ParticipantsGroupList = observer(function ParticipantsGroupList({
  participantsStore,
  group: { list, title },
  filter,
}: {
  participantsStore: ParticipantsStoreInstance;
  group: (typeof GROUPS)[number];
  filter: string;
}) {
  const participants = participantsStore[list];
  // An empty group disappears with its title. This looks at the whole list, before the filter is
  // applied.
  if (participants.length === 0) return null;
  return (
    <ParticipantsGroupSection
      title={title}
      items={participants}
      filter={filter}
      searchFields={PARTICIPANT_SEARCH_FIELDS}
      isAccented={list === 'requestedWordGroup'}
      renderRow={(participant) => (
        <ParticipantItem participant={participant} hasCountdown={list === 'spokeLastTimeParticipants'} />
      )}
    />
  );
});

/** Who is in the conference, for those who don't moderate it. */
export function ConferenceParticipantsList({ participantsStore }: { participantsStore: ParticipantsStoreInstance }) {
  // The search owns the filter text and hands it to this function, which passes the same text to
  // all groups.
  return (
    <ParticipantsSearch isIndented>
      {(filter) =>
        GROUPS.map((group) => (
          <ParticipantsGroupList key={group.list} participantsStore={participantsStore} group={group} filter={filter} />
        ))
      }
    </ParticipantsSearch>
  );
}
