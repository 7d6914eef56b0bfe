/*
 * Wraps the server request that adds participants to a conference, so that a failure ends in a
 * notification and not in a rejection. The choice of the message is a function of its own, which
 * the peer-to-peer flow uses as well.
 */
import { has404Error, has422Error } from '@pelora/fetch-json';

import { describeFailure, type Notificator } from '../../shared';

export type ParticipantsToAdd = { conference: string; participants: { number: string; call: boolean }[] };

/** Never fails: the user is told instead. */
export type AddParticipantsToConference = (request: ParticipantsToAdd) => Promise<void>;

export function reportAddParticipantsError(
  { participants: { errors } }: Pick<Notificator, 'participants'>,
  error: unknown,
) {
  // Whatever is neither a 422 nor a 404 gets the general message, with a description of the error.
  if (has422Error(error)) void errors.couldNotAddParticipants.show();
  else if (has404Error(error)) void errors.notExistsParticipants.show();
  else void errors.participantsSomethingWentWrong.show({ message: describeFailure(error) });
}

export function resolveAddParticipantsToConference({
  serverApi,
  notificator,
}: {
  serverApi: { participantsAPI: { requestAddParticipantsToConference(request: ParticipantsToAdd): Promise<unknown> } };
  notificator: Pick<Notificator, 'participants'>;
}): AddParticipantsToConference {
  return async (request) => {
    try {
      // The await is needed: a promise returned from here without it would reject past the catch.
      await serverApi.participantsAPI.requestAddParticipantsToConference(request);
    } catch (error) {
      reportAddParticipantsError(notificator, error);
    }
  };
}
