/*
 * Supplies the pieces of a participant's row: avatar, name, badges and the line below the name.
 * The `row` block gives the name and subheader their class names, while colours and icons go to
 * the library's components as props. None of the pieces keeps state: what is drawn follows from
 * the participant and props passed in, and where several flags are set at once, the order of the
 * checks decides which one shows.
 */
import { Chip, createBlock, Icon, useFormatMessage, UserAvatar, type UserAvatarProps } from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { getInitialsFromName } from '@pelora/utils';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

import type { ParticipantFields } from '../contracts';
import type { ModelParticipant } from '../list/ModelParticipant';

export const row = createBlock('participant');

/**
 * The first match wins, so flags that contradict each other still give one key: with
 * `isDisconnected` and `isRegistered` both true and `isOnline` false, the result is
 * 'disconnected'. `isRegistered` counts only when the other two are false.
 */
export function participantStatusKey({ isOnline, isDisconnected, isRegistered }: ParticipantFields) {
  if (isOnline) return 'online';
  if (isDisconnected) return 'disconnected';
  return isRegistered ? 'registered' : 'offline';
}

/**
 * The countdown is in milliseconds and is cut, not rounded: 2999 gives "2" and 999 gives "0". At
 * 0, below it or without a value the initials come back.
 */
const participantAvatarText = (displayName: string, countdown = 0) =>
  countdown > 0 ? String(Math.floor(countdown / 1000)) : getInitialsFromName(displayName);

/** With a countdown it is all of a row that is drawn again each second. */
export const ParticipantAvatar = observer(function ParticipantAvatar({
  participant,
  status,
  hasCountdown,
}: {
  participant: ModelParticipant;
  status: UserAvatarProps['status'];
  hasCountdown: boolean;
}) {
  // Read only when there is a countdown. `observer` tracks what is read while rendering, so a row
  // without one isn't drawn again when this value changes.
  const countdown = hasCountdown ? participant.durationHealthActualLastMicActivity : undefined;
  return (
    <UserAvatar status={status} backgroundColor={hasCountdown ? 'gray' : undefined}>
      {participantAvatarText(participant.displayName, countdown)}
    </UserAvatar>
  );
});

/** The name on one line, and badges behind it. */
export function ParticipantName({ name, children }: { name: string; children?: ReactNode }) {
  return (
    <div className={row.element('heading')}>
      <span className={row.element('line')} title={name}>
        {name}
      </span>
      {children}
    </div>
  );
}

export function SpectatorBadge() {
  return <Icon icon="visibility" size="small" color="gray" title={useFormatMessage()(texts.spectator)} />;
}

export function HiddenOnLayoutBadge() {
  return <Icon icon="grid_off" size="small" color="gray" title={useFormatMessage()(texts.hiddenOnLayout)} />;
}

export function StreamBadge() {
  return (
    <Chip isAccent color="dark-blue" size="small">
      Web
    </Chip>
  );
}

/** What the participant does, or else the number. */
export function ParticipantSubheader({ participant }: { participant: ModelParticipant }) {
  const formatMessage = useFormatMessage();
  const { isShared, isLecturer, isPlayer, number } = participant;
  // Sharing goes before lecturing: a lecturer who shares gets the presentation text and the icon.
  // A player's text shows only when neither flag is set.
  if (!isShared && !isLecturer)
    return <span className={row.element('line')}>{isPlayer ? formatMessage(texts.videoPlayer) : number}</span>;
  return (
    <span className={row.element('role')}>
      <span className={row.element('line')}>{formatMessage(isShared ? texts.presentation : texts.lecturer)}</span>
      {isShared && <Icon icon="screen_share" size="small" />}
    </span>
  );
}
