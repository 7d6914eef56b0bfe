/*
 * Draws one participant in the moderator's panel, with the commands that suit their state.
 * `ParticipantRow` composes avatar, name, badges and details, and `ParticipantControls` turns the
 * flags of the participant into buttons and a menu that call `moderation` with the participant's
 * number. Both are observers, so a field that only the controls read redraws the controls and not
 * the row. The age of a raised hand runs on a ticker of its own.
 */
import { ListItemAvatar, useIntervalTicker, useLocale } from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { relativeTime } from '@pelora/utils';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';

import { createParticipantMenu, hasParticipantMenu } from '../moderation/menus';
import type { ModerationParticipant } from '../moderation/ModerationParticipant';
import type { Moderation } from '../moderation/ParticipantsPanelPresenter';
import { MediaToggle, RowButton } from './buttons';
import { describeCamera, describeMicrophone } from './mediaState';
import { ActionsMenu } from './menus';
import {
  HiddenOnLayoutBadge,
  ParticipantAvatar,
  ParticipantName,
  participantStatusKey,
  ParticipantSubheader,
  row,
  SpectatorBadge,
  StreamBadge,
} from './rowParts';

const RAISED_HAND_AGE_INTERVAL_MS = 10_000;

/**
 * `isInsideModal` has no effect on the row itself; it is only handed down to the actions menu.
 */
type Props = { participant: ModerationParticipant; moderation: Moderation; isInsideModal: boolean };

/**
 * Split off from the row, so that a tick redraws this text and not the whole row.
 */
function RaisedHandAge({ participant }: Pick<Props, 'participant'>) {
  const locale = useLocale();
  const { now, start } = useIntervalTicker({ interval: RAISED_HAND_AGE_INTERVAL_MS });
  // What `start` returns is handed to React as the cleanup of the effect.
  useEffect(() => start(), [start]);
  // Moves the local clock back by the difference, but never forward: with `now` at 100000, a
  // difference of 3000 gives 97000, and one of -3000 leaves 100000.
  const current = now - Math.max(participant.differenceFromSystemTime, 0);
  // Keeps the request from lying in the future. A hand raised at 98000 with `current` at 97000
  // counts as 97000, an age of zero.
  const timestamp = Math.min(participant.requestWordTimestampInMilliseconds, current);
  return <span className={row.element('age')}>{relativeTime({ timestamp, current, locale })}</span>;
}

const ParticipantControls = observer(function ParticipantControls({ participant, moderation, isInsideModal }: Props) {
  // Binds a command to this participant, so that the click event isn't passed on as its argument.
  const on = (run: (number: string) => void) => () => run(participant.number);
  // Made during the render, so the observable fields it reads are tracked by this observer. If the
  // menu has nothing to offer, its button is left out below.
  const menu = createParticipantMenu(participant, moderation);
  return (
    <div className={row.element('controls')}>
      {participant.isRequestedWordGroup && (
        <RowButton
          icon="front_hand"
          color="blue"
          title={texts.confirmWordRequest}
          onClick={on(moderation.confirmRequestWord)}
        />
      )}
      {participant.isSpectator && participant.isAvailableRoleActions && (
        <RowButton icon="person_add" title={texts.makeParticipant} onClick={on(moderation.moveToParticipants)} />
      )}
      {participant.isSurfoProtocol && participant.isOnline && moderation.hasAvailableOpenRemoteBrowser() && (
        <RowButton icon="web_asset" title={texts.remoteBrowser} onClick={on(moderation.openRemoteBrowser)} />
      )}
      {participant.isActiveOnlineParticipant && (
        <>
          <MediaToggle
            state={describeMicrophone(participant)}
            onEnable={on(moderation.enableMicrophone)}
            onDisable={on(moderation.disableMicrophone)}
          />
          <MediaToggle
            state={describeCamera(participant)}
            onEnable={on(moderation.enableCamera)}
            onDisable={on(moderation.disableCamera)}
          />
        </>
      )}
      {participant.isOfflineParticipantWithAllowCall && (
        <RowButton icon="call" title={texts.call} onClick={on(moderation.call)} />
      )}
      {hasParticipantMenu(menu) && <ActionsMenu icon="more_vert" sections={menu} isInsideModal={isInsideModal} />}
    </div>
  );
});

/** A participant in the moderator's panel. It is drawn again only when that participant has changed. */
export const ParticipantRow = observer(function ParticipantRow({
  hasCountdown,
  ...props
}: Props & { hasCountdown: boolean }) {
  const { participant } = props;
  const { isSurfoProtocol, isSpectator, isWatchingStream } = participant;
  const status = participantStatusKey(participant);
  // The hidden badge is for those who could be in the layout: a spectator or stream viewer with
  // the status 'hidden' doesn't get it.
  const isHidden = participant.showOnMosaicStatus === 'hidden' && !participant.isSpectatorOrWatchingStream;
  return (
    <ListItemAvatar
      graphic={<ParticipantAvatar participant={participant} status={status} hasCountdown={hasCountdown} />}
      secondaryText={
        <div className={row.element('details')}>
          <ParticipantSubheader participant={participant} />
          {participant.isAvailableRequestWordDuration && <RaisedHandAge participant={participant} />}
        </div>
      }
      meta={<ParticipantControls {...props} />}
    >
      <ParticipantName name={participant.displayName}>
        {isSpectator && !isSurfoProtocol && <SpectatorBadge />}
        {isWatchingStream && !isSurfoProtocol && <StreamBadge />}
        {isHidden && <HiddenOnLayoutBadge />}
      </ParticipantName>
    </ListItemAvatar>
  );
});
