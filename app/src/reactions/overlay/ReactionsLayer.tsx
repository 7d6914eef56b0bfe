/*
 * Decides which rooms get a reactions overlay, and pairs each with its ports, its participants and
 * the conference store that says whether reactions are enabled. One gate for the whole layer comes
 * first, then a separate condition for each room. As a MobX observer it renders again when the
 * observable state that it has read changes.
 */
import { observer } from 'mobx-react-lite';

import type { ConnectionState } from '../../connection';
import type { RoomKind } from '../../in-call';
import type { ConferenceStore } from '../../live-conference';
import type { ParticipantsStore } from '../../participants';
import type { StreamsStore } from '../../streams';
import type { ReactionsPorts } from '../useReactions';
import { ReactionsOverlay } from './ReactionsOverlay';

type Props = {
  stores: {
    userConnectionStateStore: ConnectionState;
    sessionConnectionStateStore: ConnectionState;
    userConferenceStore: ConferenceStore;
    sessionConferenceStore: ConferenceStore;
    participantsStore: ParticipantsStore;
    ConferenceParticipantsStore: ParticipantsStore;
    SessionConferenceParticipantsStore: ParticipantsStore;
    streamParticipantsStore: ParticipantsStore;
    streamsStore: StreamsStore;
  };
  ports: Record<RoomKind, ReactionsPorts>;
  /** The client offers reactions, and its window has room for them. */
  hasOfferedReactions: () => boolean;
};

/** An overlay for each room that the user is in. Of a stream, only its moderators see reactions. */
export const ReactionsLayer = observer(function ReactionsLayer({ stores, ports, hasOfferedReactions }: Props) {
  if (!hasOfferedReactions()) return null;
  const { participantsStore, ConferenceParticipantsStore, streamParticipantsStore, userConferenceStore } = stores;
  const user = stores.userConnectionStateStore.state;
  // The first ready list wins: if both are ready, `participantsStore` is taken. While neither is,
  // `find` gives `undefined`, and the user's overlay stays away even in an active call.
  const userList = [participantsStore, ConferenceParticipantsStore].find((list) => list.isReadyToInteract);
  // A call in progress in the user's own room rules out the stream's overlay, whatever the user's
  // role in the stream.
  const isModeratingStream =
    stores.streamsStore.isActiveStream &&
    !user.hasCallInProgress() &&
    streamParticipantsStore.hasModerator(user.getUser());
  // There is no conference store for the stream among the props, so its overlay asks the user's
  // store whether reactions are enabled.
  return (
    <>
      {user.hasCallActive() && userList && (
        <ReactionsOverlay ports={ports.user} participants={userList} conference={userConferenceStore} />
      )}
      {stores.sessionConnectionStateStore.state.hasCallActive() && (
        <ReactionsOverlay
          ports={ports.session}
          participants={stores.SessionConferenceParticipantsStore}
          conference={stores.sessionConferenceStore}
        />
      )}
      {isModeratingStream && (
        <ReactionsOverlay
          ports={ports.stream}
          participants={streamParticipantsStore}
          conference={userConferenceStore}
        />
      )}
    </>
  );
});
