import { createCancelableDelay } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import type { ServerApiBinding } from '@pelora/sdk';
import type { ServerApi } from '@pelora/vcs-api';

import type { ConnectionCommands } from '../../connection';
import { executeAction, isCancellation } from '../../shared';
import type {
  CalledTemporaryConference,
  CreatedTemporaryConference,
  TemporaryConferenceParameters,
} from '../contracts';
import { type GroupCallNotificator, showCreateConferenceError } from './groupCallErrors';

/** The server needs a moment before it can call anybody into a new conference. */
export const TEMPORARY_CONFERENCE_SETTLE_MS = 1000;

export type GroupCallInputs = {
  connection: { executableActions: Pick<ConnectionCommands, 'setGroupCallNumbers' | 'stopGroupCallConference'> };
  notificator: GroupCallNotificator;
  serverApi: Pick<ServerApiBinding<ServerApi>, 'getServerUrl' | 'atServerUrl'>;
};

const debug = createDebugLogger('resolveCreateTemporaryConferenceAndCallParticipants');

async function letSettle(signal: AbortSignal | undefined): Promise<void> {
  signal?.throwIfAborted();
  const pause = createCancelableDelay(TEMPORARY_CONFERENCE_SETTLE_MS);
  const cancel = () => pause.cancel();
  signal?.addEventListener('abort', cancel);
  await pause.finally(() => signal?.removeEventListener('abort', cancel));
  signal?.throwIfAborted();
}

export const resolveCreateTemporaryConference =
  ({
    setGroupCallNumbers,
    notificator,
    serverApi,
  }: {
    setGroupCallNumbers: (numbers: string[]) => void;
    notificator: GroupCallNotificator;
    serverApi: Pick<ServerApiBinding<ServerApi>, 'requestTemporaryConference'>;
  }) =>
  async ({ data }: TemporaryConferenceParameters, signal?: AbortSignal): Promise<CreatedTemporaryConference> => {
    try {
      signal?.throwIfAborted();
      setGroupCallNumbers(data.participants);
      const answer = await serverApi.requestTemporaryConference({ data });
      await letSettle(signal);
      if (!answer?.conference) throw new Error('Failed to create temporary conference');
      const { number, settings } = answer.conference;
      return { conference: number, pin: settings.pin, openConference: settings.openConference };
    } catch (error) {
      if (!signal?.aborted && !isCancellation(error)) showCreateConferenceError(notificator, error);
      throw error;
    }
  };

/** Makes a conference and has the server call everybody into it. Should that be refused, the conference is removed. */
export const resolveCreateTemporaryConferenceAndCallParticipants =
  ({ connection: { executableActions }, notificator, serverApi: currentServerApi }: GroupCallInputs) =>
  async (parameters: TemporaryConferenceParameters, signal?: AbortSignal): Promise<CalledTemporaryConference> => {
    // All of it goes to one server, even if the user changes the profile meanwhile.
    const serverUrl = currentServerApi.getServerUrl();
    const serverApi = currentServerApi.atServerUrl(serverUrl);
    const { participants } = parameters.data;
    const { conference } = await resolveCreateTemporaryConference({
      serverApi,
      notificator,
      setGroupCallNumbers: (numbers) => executableActions.setGroupCallNumbers.execute(numbers),
    })(parameters, signal);

    signal?.throwIfAborted();
    try {
      await serverApi.participantsAPI.requestCallToParticipants({ conference, participants });
    } catch (error) {
      executeAction(executableActions.stopGroupCallConference, { conference, serverUrl }).catch(
        debug.resolveDebugByMessage('failed to stop group call conference:'),
      );
      throw error;
    }
    return { conference, participants, serverUrl };
  };
