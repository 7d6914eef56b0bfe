/*
 * Fills the modal that offers to invite or add participants: a link to the conference, a heading
 * with the count and the add button, and the list of participants. Whether any of it is seen is
 * decided by the modal, which renders its children only while open.
 */
import './InviteOrAddParticipants.css';

import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import type { ComponentType, ReactNode } from 'react';

import type { InviteOrAddParticipantsPort } from '../../invitations';
import { useMessages } from '../../shared';
import type { ActionsOrchestrator } from '../contracts';
import { InviteOrAddParticipantsModal } from './InviteOrAddParticipantsModal';

/** The getters are observable. */
type Props = {
  coreApi: InviteOrAddParticipantsPort;
  actionsOrchestrator: ActionsOrchestrator;
  getRoom: () => string | undefined;
  getServerUrl: () => string | undefined;
  getParticipantsCount: () => number;
  /**
   * A component and not a ready node, since its two values are known only here.
   */
  ConferenceLink: ComponentType<{ conference: string; serverUrl: string }>;
  addButton: ReactNode;
  participants: ReactNode;
};

/** Offers a moderator who is alone in a conference the two ways to fill it. At most once for each mounting. */
export const InviteOrAddParticipantsContainer = observer(function InviteOrAddParticipantsContainer({
  ConferenceLink,
  ...props
}: Props) {
  const formatMessage = useMessages();
  // The getters are called while rendering, so the observer renders again when the room, server or
  // count changes.
  const conference = props.getRoom();
  const serverUrl = props.getServerUrl();
  return (
    <InviteOrAddParticipantsModal coreApi={props.coreApi} actionsOrchestrator={props.actionsOrchestrator}>
      {conference && serverUrl && <ConferenceLink conference={conference} serverUrl={serverUrl} />}
      <div className="invite-or-add__heading">
        {formatMessage(texts.participantsWithCount, { count: props.getParticipantsCount() })}
        {props.addButton}
      </div>
      <div className="invite-or-add__participants">{props.participants}</div>
    </InviteOrAddParticipantsModal>
  );
});
