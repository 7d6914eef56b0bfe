/*
 * Turns a call between two parties into a conference with more people. The flow notes the room of
 * the present call, calls the new people into a temporary conference and then has the server move
 * both parties there. Meanwhile a watch on the room aborts the creating call's signal once the
 * room is another one or gone. Errors are reported unless they are cancellations, and the cleanup
 * runs in either case.
 */
import { createCancelError } from '@pelora/async';
import type { ServerApiBinding } from '@pelora/sdk';
import type { ServerApi } from '@pelora/vcs-api';
import { when } from 'mobx';

import type { DescribeTemporaryConference } from '../../calls';
import type { ConnectionPublicState } from '../../connection';
import { isCancellation, isSameNumber, type Notificator } from '../../shared';
import type { ContactsStore } from '../store/ContactsStore';
import { hasRefused } from '../sync/refusals';
import { reportAddParticipantsError } from './addParticipants';

export type Party = { user: string; displayName?: string; sipServerIp: string };

type CalledConference = { conference: string; serverUrl: string };

export interface PeerToPeerPorts {
  connection: Pick<ConnectionPublicState, 'getUser' | 'getDisplayName' | 'getSipServerIp' | 'getNumber' | 'getRoom'>;
  contactsStore: ContactsStore;
  notificator: Pick<Notificator, 'participants'>;
  serverApi: {
    participantsAPI: Pick<ServerApiBinding<ServerApi>['participantsAPI'], 'requestMoveParticipantsToConference'>;
  };
  describeTemporaryConference: DescribeTemporaryConference;
  /** An abort removes the conference. */
  createTemporaryConferenceAndCallParticipants: (
    request: { data: { description: string; participants: string[] } },
    signal: AbortSignal,
  ) => Promise<CalledConference>;
  removeConference: (conference: CalledConference) => void;
  callStatusNotificator: (error: unknown) => void;
  addConferenceModeratePermissions: (conference: string) => void;
  resetGroupCallNumbers: () => void;
}

/**
 * Without a server address neither party can be described, and both are missing. The peer is named
 * after the contact with that number, or else by the number itself, so an unknown 1002 has 1002 as
 * user and as display name.
 */
export function getPeerToPeerParties({ connection, contactsStore }: PeerToPeerPorts): { own?: Party; peer?: Party } {
  const sipServerIp = connection.getSipServerIp();
  if (!sipServerIp) return {};
  const user = connection.getUser();
  const number = connection.getNumber();
  return {
    own: user ? { user, displayName: connection.getDisplayName(), sipServerIp } : undefined,
    peer: number
      ? { user: number, displayName: contactsStore.getContactByNumber(number)?.name ?? number, sipServerIp }
      : undefined,
  };
}

/** Calls the others into a new conference, and has the server move both parties there. Never fails: the user is told. */
export async function createTemporaryConferenceFromPeerToPeer(
  ports: PeerToPeerPorts,
  { participantsNumbers }: { participantsNumbers: string[] },
): Promise<void> {
  const { connection } = ports;
  const { own, peer } = getPeerToPeerParties(ports);
  // Read before the first await and kept: the watch compares with it, and the move names it as the
  // place to fetch the parties from.
  const from = connection.getRoom();
  if (!own || !peer || !from) return;
  const description = ports.describeTemporaryConference({
    creator: own,
    participants: [peer.user, ...participantsNumbers],
  });
  // Only the new numbers are called, since the two parties come in by the move. When 1001 talks to
  // 1002 and adds 1003, the description covers all three, but the participants are just 1003.
  const data = { description, participants: participantsNumbers };

  // Whoever is called would meet nobody once one of the two has hung up.
  const callEnd = new AbortController();
  // Fires once at most, and also when the room becomes undefined, as it does after a hang-up.
  const stopWatching = when(
    () => !isSameNumber(connection.getRoom(), from),
    () => callEnd.abort(createCancelError('createTemporaryConferenceFromPeerToPeer')),
  );
  try {
    const called = await ports
      .createTemporaryConferenceAndCallParticipants({ data }, callEnd.signal)
      .catch((error: unknown) => {
        if (!isCancellation(error)) ports.callStatusNotificator(error);
        // Thrown on, so that the steps below, which need the new conference, are skipped.
        throw error;
      });
    ports.addConferenceModeratePermissions(called.conference);
    // Both entries name the same source room: for 1001 and 1002 in p2p1001to1002 there is one
    // entry for each user, both from p2p1001to1002.
    await moveParties(
      ports,
      called,
      [own, peer].map(({ user }) => ({ from, participant: user })),
    );
  } catch (error) {
    if (!isCancellation(error)) reportAddParticipantsError(ports.notificator, error);
  } finally {
    // Otherwise the watch would outlive the flow, and wait on for a change of the room.
    stopWatching();
    ports.resetGroupCallNumbers();
  }
}

async function moveParties(
  { serverApi, removeConference }: PeerToPeerPorts,
  called: CalledConference,
  movingParticipants: { from: string; participant: string }[],
): Promise<void> {
  const { conference } = called;
  try {
    await serverApi.participantsAPI.requestMoveParticipantsToConference({
      conference,
      movingParticipants,
      addAsParticipants: true,
    });
  } catch (error) {
    // Without an answer they may be there by now.
    if (hasRefused(error)) removeConference(called);
    // Thrown on after a removal too, because it is the caller who tells the user.
    throw error;
  }
}
