import type { ServerApiBinding } from '@pelora/sdk';
import type { ServerApi } from '@pelora/vcs-api';

import type { DescribeTemporaryConference } from '../../calls';
import type { ConnectionPublicState } from '../../connection';
import { isCancellation, type Notificator } from '../../shared';
import type { ContactsStore } from '../store/ContactsStore';
import { reportAddParticipantsError } from './addParticipants';

export type Party = { user: string; displayName?: string; sipServerIp: string };

export interface PeerToPeerPorts {
  connection: Pick<ConnectionPublicState, 'getUser' | 'getDisplayName' | 'getSipServerIp' | 'getNumber' | 'getRoom'>;
  contactsStore: ContactsStore;
  notificator: Pick<Notificator, 'participants'>;
  serverApi: {
    participantsAPI: Pick<ServerApiBinding<ServerApi>['participantsAPI'], 'requestMoveParticipantsToConference'>;
  };
  describeTemporaryConference: DescribeTemporaryConference;
  createTemporaryConferenceAndCallParticipants: (request: {
    data: { description: string; participants: string[] };
  }) => Promise<{ conference: string }>;
  callStatusNotificator: (error: unknown) => void;
  addConferenceModeratePermissions: (conference: string) => void;
  resetGroupCallNumbers: () => void;
}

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

type Move = {
  description: string;
  participants: string[];
  movingParticipants: { from: string; participant: string }[];
};

async function movePeerToPeerIntoConference(ports: PeerToPeerPorts, { movingParticipants, ...data }: Move) {
  try {
    const { conference } = await ports
      .createTemporaryConferenceAndCallParticipants({ data })
      .catch((error: unknown) => {
        if (!isCancellation(error)) ports.callStatusNotificator(error);
        throw error;
      });
    ports.addConferenceModeratePermissions(conference);
    await ports.serverApi.participantsAPI.requestMoveParticipantsToConference({
      conference,
      movingParticipants,
      addAsParticipants: true,
    });
  } catch (error) {
    if (!isCancellation(error)) reportAddParticipantsError(ports.notificator, error);
  } finally {
    ports.resetGroupCallNumbers();
  }
}

/** Calls the others into a new conference, and has the server move both parties there. Never fails: the user is told. */
export async function createTemporaryConferenceFromPeerToPeer(
  ports: PeerToPeerPorts,
  { participantsNumbers }: { participantsNumbers: string[] },
): Promise<void> {
  const { own, peer } = getPeerToPeerParties(ports);
  if (!own || !peer) return;
  const from = ports.connection.getRoom();
  await movePeerToPeerIntoConference(ports, {
    description: ports.describeTemporaryConference({ creator: own, participants: [peer.user, ...participantsNumbers] }),
    participants: participantsNumbers,
    movingParticipants: from ? [own, peer].map(({ user }) => ({ from, participant: user })) : [],
  });
}
