import { reactOnTrue, togglePredicateReaction, watchReaction } from '@pelora/framework';

import type { CallTypes } from '../contracts';
import type { ConnectionStateInstance } from './ConnectionStateModel';

// Each of these watches the statuses and returns the end of it.

type Model = Pick<ConnectionStateInstance, 'statusesRoot'>;
type Stop = () => void;

/** Runs what `begin` starts for as long as `predicate` holds. `onLeave` isn't called when the watch itself ends. */
export function watchWhile(
  predicate: () => boolean,
  begin: () => Stop,
  { onLeave, fireImmediately }: { onLeave?: () => void; fireImmediately?: boolean } = {},
): Stop {
  let isWatching = true;
  let stopInner: Stop | undefined;
  const endInner = () => {
    stopInner?.();
    stopInner = undefined;
  };
  const enter = () => {
    stopInner = begin();
    if (!isWatching) endInner();
  };
  const leave = () => {
    endInner();
    onLeave?.();
  };
  const stopOuter = togglePredicateReaction(predicate, enter, leave, { fireImmediately });
  return () => {
    isWatching = false;
    stopOuter();
    endInner();
  };
}

export function subscribeParticipantRole({ statusesRoot }: Model, onChange: () => void): Stop {
  return reactOnTrue(() => statusesRoot.callSession.isParticipant(), onChange);
}

export function subscribeSpectatorRole({ statusesRoot }: Model, onChange: () => void): Stop {
  return reactOnTrue(() => statusesRoot.callSession.isSpectatorRoleAny(), onChange);
}

/** A call that is in its room already doesn't count as entering, here and in the next two. */
export function subscribeEnterConference(
  { statusesRoot }: Model,
  { onEnterConference, onLeaveConference }: { onEnterConference: () => void; onLeaveConference?: () => void },
): Stop {
  return togglePredicateReaction(
    () => statusesRoot.call.isInRoom(),
    onEnterConference,
    () => onLeaveConference?.(),
  );
}

export function subscribeConferenceRoom(
  model: Model,
  { onChangeRoom, onLeaveConference }: { onChangeRoom: (room: string) => void; onLeaveConference: () => void },
): Stop {
  const { call } = model.statusesRoot;
  return watchWhile(call.isInRoom, () => watchRoom(model, onChangeRoom), { onLeave: onLeaveConference });
}

export function subscribeUseLicense(
  { statusesRoot: { call, callSession } }: Model,
  { onChangeLicense, fireImmediately }: { onChangeLicense: (types: CallTypes) => void; fireImmediately?: boolean },
): Stop {
  return watchWhile(call.isInRoom, () =>
    watchReaction(
      () => callSession.callTypes,
      (types) => onChangeLicense(types),
      { compare: 'shallow', fireImmediately },
    ),
  );
}

/** Counts a room whose token is still to come too, and reports the present state at once. */
export function subscribeRoom(
  model: Model,
  { onChangeRoom, onLeaveRoom }: { onChangeRoom: (room: string) => void; onLeaveRoom: () => void },
): Stop {
  const { call } = model.statusesRoot;
  return watchWhile(
    () => call.isRoomPendingAuth() || call.isInRoom(),
    () => watchRoom(model, onChangeRoom),
    {
      onLeave: onLeaveRoom,
      fireImmediately: true,
    },
  );
}

function watchRoom({ statusesRoot }: Model, onChangeRoom: (room: string) => void): Stop {
  return watchReaction(
    () => statusesRoot.call.room,
    (room) => room && onChangeRoom(room),
    { fireImmediately: true },
  );
}
